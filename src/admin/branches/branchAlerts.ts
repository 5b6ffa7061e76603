/*
 * Works out the branch dashboard in plain functions, without reading or storing anything. One path
 * turns the server's sums into figures for each branch and then into totals for all of them. The
 * other gathers papers, obligations and fleet needs into one list of alerts, which alertLine then
 * puts into words. Both depend wholly on their input, and the day comes in with the fleet data.
 */
import type { BranchDocument, BranchObligation } from '../../foundation/backend/schema'
import { toHalalas } from '../../foundation/tax/invoiceMaths'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import type { Lang } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt } from '../../foundation/text/numbers'
import { expiryState, obligationState } from './dueDates'
import { type AlertLevel, byUrgency, type Fleet, type FleetAlert, fleetAlerts, levelOf } from './fleet'
import { branchText } from './texts'
import { BRANCH_VOCAB } from './vocabulary'

/** A branch in a period, as the server sums it up: before VAT, by its cost centre. */
export interface BranchSums {
  branch_id: string
  /** Its cost centre, which several can share. */
  centre: string | null
  sales: number
  expenses: number
  staff: number
  payroll: number
  registers: number
  open_shifts: number
}

/** What the dashboard reads: the branches in use, and what can run out there. */
export interface BranchDashboardRows extends Omit<Fleet, 'today'> {
  branches: BranchSums[]
  /** What was sold without a cost centre, and so for no branch. */
  unplaced_sales: number
  documents: BranchDocument[]
  obligations: BranchObligation[]
}

/**
 * Subtracts in hundredths to avoid the rounding errors of decimals: 100.10 less 40.05 is 10010 −
 * 4005 = 6005, and so 60.05.
 */
export const branchFigures = <Branch extends object>(
  branch: Branch,
  { centre, sales, expenses, staff, payroll, registers, open_shifts }: BranchSums,
) => ({
  branch,
  centre,
  linked: centre !== null,
  netSales: sales,
  expenses,
  result: (toHalalas(sales) - toHalalas(expenses)) / 100,
  staff,
  payrollMonthly: payroll,
  registers,
  openShifts: open_shifts,
})

export type BranchFigures<Branch extends object> = ReturnType<typeof branchFigures<Branch>>

/** All branches together. What several have of one cost centre counts once. */
export function consolidateBranches(figures: readonly Omit<BranchFigures<object>, 'branch'>[]) {
  // Keyed by centre, the map keeps one entry for each. Two branches sharing a centre with sales of
  // 100 and a third with 50 give 150, not 250. Null is a key as well, so the branches without a
  // centre are taken as one.
  const centres = [...new Map(figures.map(one => [one.centre, one])).values()]
  // Adds in hundredths; the callers divide by 100 at the end. Counts take the same way and come
  // out unchanged: 3 staff become 300 and then 3 again.
  const sum = (rows: typeof figures, key: 'netSales' | 'expenses' | 'staff' | 'registers') =>
    rows.reduce((total, one) => total + toHalalas(one[key]), 0)
  const [sales, spent] = [sum(centres, 'netSales'), sum(centres, 'expenses')]
  // Money is summed over the centres, but staff and registers over all branches, since those
  // belong to the branch and are not shared.
  return {
    netSales: sales / 100,
    expenses: spent / 100,
    result: (sales - spent) / 100,
    staff: sum(figures, 'staff') / 100,
    registers: sum(figures, 'registers') / 100,
  }
}

export type BranchAlert =
  | FleetAlert
  | { type: 'document'; level: AlertLevel; doc: BranchDocument; days: number; branch_id: string }
  | { type: 'obligation'; level: AlertLevel; obligation: BranchObligation; days: number; branch_id: string }

/** All that is late or about to run out in the branches, the most urgent first. */
export function branchAlerts({
  documents,
  obligations,
  ...fleet
}: Omit<BranchDashboardRows, 'branches' | 'unplaced_sales'> & Fleet): BranchAlert[] {
  // Only active documents raise an alert, and only when expired or soon to expire. An empty array
  // drops the others.
  const ofPapers = documents.flatMap((doc): BranchAlert[] => {
    const { key, days } = expiryState(doc.expiry_date, fleet.today)
    if (doc.status !== 'active' || (key !== 'expired' && key !== 'soon')) return []
    return [{ type: 'document', level: levelOf(key), doc, days, branch_id: doc.branch_id }]
  })
  const ofObligations = obligations.flatMap((obligation): BranchAlert[] => {
    // Obligations have their own states, overdue and due, which levelOf maps to the same levels as
    // the papers.
    const state = obligationState(obligation, fleet.today)
    if (state.key !== 'overdue' && state.key !== 'due') return []
    return [
      { type: 'obligation', level: levelOf(state.key), obligation, days: state.days, branch_id: obligation.branch_id },
    ]
  })
  // Sorting happens in place, but on the new array, so the rows passed in keep their order.
  return [...ofPapers, ...ofObligations, ...fleetAlerts(fleet)].sort(byUrgency)
}

/**
 * Negative days lie in the past: -3 becomes "days ago" with 3, and 5 becomes "in days" with 5.
 * Zero has its own wording, and null, for no date, gives no text.
 */
function whenText(days: number | null, lang: Lang): string {
  if (days === null) return ''
  if (days === 0) return branchText(lang, 'on_day')
  return fillCounts(branchText(lang, days < 0 ? 'days_ago' : 'in_days'), { n: formatInt(Math.abs(days)) })
}

/** An alert in a line. */
export function alertLine(alert: BranchAlert, lang: Lang): string {
  const when = whenText(alert.days, lang)
  // Here `when` follows directly, without a space, so its wording has to bring its own separator.
  // A new alert type needs a case of its own.
  switch (alert.type) {
    case 'document':
      return `${BRANCH_VOCAB.doc[alert.doc.doc_type][lang]}: ${apart(alert.doc.title)}${when}`
    case 'obligation':
      return `${BRANCH_VOCAB.obl[alert.obligation.kind][lang]}: ${apart(alert.obligation.title)}${when}`
    case 'vehicle_doc':
      return `${apart(alert.vehicle.plate_no)}: ${BRANCH_VOCAB.vdoc[alert.doc][lang]}${when}`
    // Distance takes the place of the date once 500 km or less remain: 320 shows 320, and -40
    // shows 0. With 800 km left, or no distance known, the days are shown.
    case 'maintenance': {
      const { km } = alert
      const left =
        km !== null && km <= 500 ? fillTemplate(branchText(lang, 'km_left'), { k: formatInt(Math.max(0, km)) }) : when
      return `${apart(alert.vehicle.plate_no)}: ${BRANCH_VOCAB.mkind[alert.kind][lang]}${left}`
    }
    case 'permit': {
      const { permit_type, driver_name, permit_no } = alert.permit
      // A permit can be without a vehicle, so the driver and then the permit number stand in. `||`
      // also passes over empty strings.
      return `${BRANCH_VOCAB.permit[permit_type][lang]}: ${apart(alert.vehicle?.plate_no || driver_name || permit_no || '')}${when}`
    }
  }
}
