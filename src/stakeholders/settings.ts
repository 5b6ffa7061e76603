import type { StakeholderSettings } from '../foundation/backend/schema'
import { addDays } from '../foundation/text/dates'
import { oldestFirst } from '../foundation/text/order'

export type PartnerRules = Omit<StakeholderSettings, 'id' | 'tenant_id' | 'created_at'>

export const STAKEHOLDER_DEFAULTS: PartnerRules = {
  alert_tolerance_pct: 0,
  dual_approval_amount: 50_000,
  equity_account: '3000',
  auto_post: true,
  reserve_pct: 0,
  contract_alert_days: 60,
}

/** The rules of the company: its own where it has some. */
export const stakeholderSettings = (row: Partial<StakeholderSettings> | undefined): PartnerRules => {
  const own = Object.entries(row ?? {}).filter(([key, value]) => key in STAKEHOLDER_DEFAULTS && value !== null)
  return { ...STAKEHOLDER_DEFAULTS, ...Object.fromEntries(own) }
}

interface Expiring {
  id: string
  status?: string | null
}

/** What ended or soon ends, the most urgent first. */
export function expiringRecords<Row extends Expiring>(
  rows: readonly Row[],
  dateOf: (row: Row) => string | null,
  days: number,
  today: string,
): (Row & { overdue: boolean })[] {
  const cutoff = addDays(days, new Date(today))
  return rows
    .flatMap(row => {
      const date = dateOf(row)?.slice(0, 10)
      const isOpen = !row.status || row.status === 'active'
      return date && isOpen && date <= cutoff ? [{ date, row: { ...row, overdue: date < today } }] : []
    })
    .sort((a, b) => oldestFirst(a.date, b.date))
    .map(({ row }) => row)
}
