import type { Employee, MobileSupervisor, ScheduleItem, ViolationRecord } from '../../foundation/backend/schema'
import { CANCELLED_F } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { sumMoney } from '../../foundation/tax/invoiceMaths'
import type { Lang } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import {
  type CheckContext,
  type PenaltyProposal,
  penaltyBlockers,
  STATUS_PENALTY_KINDS,
  type Tier,
} from './penaltyRules'

export const VIOLATION_STATUSES: StatusTable<ViolationRecord['status']> = {
  pending: {
    ar: 'بانتظار الاعتماد',
    en: 'Pending approval',
    tone: 'warn',
    next: ['approved', 'rejected', 'cancelled'],
  },
  // A penalty that was wrong is cancelled, and the next pay returns what one lost for it.
  approved: { ar: 'معتمدة (تُخصم في الراتب)', en: 'Approved (goes to payroll)', tone: 'good', next: ['cancelled'] },
  settled: { ar: 'مخصومة في الراتب', en: 'Settled in payroll', tone: 'none', next: ['cancelled'] },
  rejected: { ar: 'مرفوضة', en: 'Rejected', tone: 'risk', next: [] },
  cancelled: { ...CANCELLED_F, next: [] },
}

/** The same for reading: of a warning, payroll deducts nothing. */
export const SHOWN_STATUSES: StatusTable<ViolationRecord['status'] | 'warned'> = {
  ...VIOLATION_STATUSES,
  warned: { ar: 'معتمدة', en: 'Approved', tone: 'good' },
}
export const shownStatus = ({ status, amount }: Pick<ViolationRecord, 'status' | 'amount'>) =>
  status === 'approved' && !num(amount) ? 'warned' : status

type Category = ScheduleItem['category']

/** The chapters of the regulation, in its order. */
export const VIOLATION_CATEGORIES: Record<Category, Record<Lang, string>> = {
  attendance: { ar: 'مخالفات مواعيد العمل', en: 'Working hours' },
  work: { ar: 'مخالفات تنظيم العمل', en: 'Work organisation' },
  conduct: { ar: 'مخالفات سلوك العامل', en: 'Employee conduct' },
  custom: { ar: 'مخالفات أخرى', en: 'Other' },
}
export const CATEGORY_KEYS = Object.keys(VIOLATION_CATEGORIES) as Category[]

const categoryLabel = (category: string | null) =>
  VIOLATION_CATEGORIES[CATEGORY_KEYS.find(key => key === category) ?? 'custom']

/** What a schedule item is called. */
export const itemTitle = ({ title_ar, title_en }: Pick<ScheduleItem, 'title_ar' | 'title_en'>, lang: Lang): string =>
  (lang === 'en' && title_en) || title_ar

/** How grave penalties are: what each is called, and a group of them. In the order in which they are decided. */
export const TIERS: Record<Tier, { label: Record<Lang, string>; group: Record<Lang, string> }> = {
  light: { label: { ar: 'إنذار', en: 'Warning' }, group: { ar: 'إنذارات', en: 'Warnings' } },
  fine: { label: { ar: 'غرامة', en: 'Fine' }, group: { ar: 'غرامات حتى يوم أجر', en: 'Fines up to one day' } },
  heavy: {
    label: { ar: 'غرامة كبيرة', en: 'Large fine' },
    group: { ar: 'غرامات أكبر من يوم (تحتاج محضر تحقيق)', en: 'Fines above one day (investigation required)' },
  },
  status: {
    label: { ar: 'قرار', en: 'Decision' },
    group: { ar: 'قرارات الفصل والحرمان', en: 'Dismissal & promotion decisions' },
  },
}
const TIER_ORDER = Object.keys(TIERS)

interface NewViolation {
  item: ScheduleItem
  employee: Pick<Employee, 'id' | 'name'>
  date: string
  discovered?: string
  proposal: PenaltyProposal & { overridden?: boolean }
  by?: string
  source?: ViolationRecord['source']
  source_ref?: string | null
  investigation_note?: string
}

/** A violation as it is sent to whoever decides. */
export const newViolationRecord = (violation: NewViolation) => ({
  employee_id: violation.employee.id,
  employee_name: violation.employee.name,
  catalog_id: violation.item.id || null,
  code: violation.item.code,
  title: violation.item.title_ar,
  category: violation.item.category,
  occurred_on: violation.date,
  discovered_on: violation.discovered || violation.date,
  overridden: false,
  ...violation.proposal,
  status: 'pending' as const,
  created_by: violation.by || null,
  source: violation.source ?? 'manual',
  source_ref: violation.source_ref ?? null,
  investigation_note: violation.investigation_note || null,
})

export interface Viewer {
  isOwner: boolean
  approvalDepts: readonly string[]
  viewerId?: string | null
  supervisors: readonly Pick<MobileSupervisor, 'employee_id' | 'supervisor_id'>[]
}

/** Whether a record is about the viewer, who has no say in it then. The owner has no record of his own. */
export const isOwnViolation = ({ employee_id }: Pick<ViolationRecord, 'employee_id'>, { viewerId }: Viewer): boolean =>
  Boolean(viewerId) && employee_id === viewerId

/** The server holds the same (app.decides_violation). */
export function canDecideViolation(
  record: Pick<ViolationRecord, 'employee_id' | 'penalty_kind'>,
  viewer: Viewer,
): boolean {
  const { isOwner, approvalDepts, viewerId, supervisors } = viewer
  if (isOwnViolation(record, viewer)) return false
  if (isOwner || approvalDepts.includes('hr')) return true
  if (!viewerId || STATUS_PENALTY_KINDS.includes(record.penalty_kind)) return false
  return supervisors.some(
    ({ employee_id, supervisor_id }) => employee_id === record.employee_id && supervisor_id === viewerId,
  )
}

export type Grouping = 'smart' | 'employee' | 'type'

export interface PenaltyGroup {
  key: string
  labels: Record<Lang, string>
  tier: Tier
  records: ViolationRecord[]
  total: number
}

/** What employees and violations are called, in the language of whoever reads. */
export interface Names {
  nameOf: (employeeId: string) => string
  titleOf: (record: ViolationRecord) => string
}

const STORED_NAMES: Names = { nameOf: () => '', titleOf: ({ code, title }) => `${code ?? ''} ${title ?? ''}`.trim() }

function groupOf(
  record: ViolationRecord,
  mode: Grouping,
  { nameOf, titleOf }: Names,
): Pick<PenaltyGroup, 'key' | 'labels'> {
  const { employee_id, employee_name, code, title, category } = record
  const alike = (text: string) => ({ ar: text, en: text })
  if (mode === 'employee')
    return { key: `e:${employee_id}`, labels: alike(nameOf(employee_id) || (employee_name ?? '')) }
  if (mode === 'type') return { key: `t:${code || title}`, labels: alike(titleOf(record)) }
  const tier = record.tier ?? 'fine'
  const [grave, chapter] = [TIERS[tier].group, categoryLabel(category)]
  return {
    key: `s:${tier}:${category ?? ''}`,
    labels: { ar: `${grave.ar} · ${chapter.ar}`, en: `${grave.en} · ${chapter.en}` },
  }
}

/** What waits for a decision, put together so that much of it can be decided at once. */
export function groupPendingPenalties(
  pending: readonly ViolationRecord[],
  mode: Grouping = 'smart',
  names = STORED_NAMES,
): PenaltyGroup[] {
  const groups = new Map<string, PenaltyGroup>()
  for (const record of pending) {
    const { key, labels } = groupOf(record, mode, names)
    const group = groups.get(key) ?? { key, labels, tier: record.tier ?? 'fine', records: [], total: 0 }
    group.records.push(record)
    groups.set(key, group)
  }
  return [...groups.values()]
    .map(group => ({ ...group, total: sumMoney(group.records, ({ amount }) => amount) }))
    .sort(
      (a, b) =>
        (mode === 'smart' ? TIER_ORDER.indexOf(a.tier) - TIER_ORDER.indexOf(b.tier) : 0) ||
        b.records.length - a.records.length,
    )
}

/** Whether a group can be approved as one: what costs a job or lacks a step of the law is looked at by itself. */
export const groupApprovable = ({ tier, records }: PenaltyGroup, context: CheckContext): boolean =>
  tier !== 'status' && records.every(record => penaltyBlockers(record, context).length === 0)
