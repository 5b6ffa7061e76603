import type { DisciplineSettings, Employee, ScheduleItem, ViolationRecord } from '../../foundation/backend/schema'
import { sumMoney, toHalalas } from '../../foundation/tax/invoiceMaths'
import { diffDays } from '../../foundation/text/dates'
import { DAYS_AFTER, fillCounts } from '../../foundation/text/fillCounts'
import type { Lang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { num } from '../../foundation/text/numbers'

// What a violation costs by the company's schedule. The server works it out by the same rules when one is recorded
// (app.proposed_violation), and its figures count.

export const PENALTY_KINDS = ['warning', 'pct', 'days', 'promo', 'dismiss_with', 'dismiss_without', 'none'] as const
export type PenaltyKind = (typeof PENALTY_KINDS)[number]

export interface PenaltyStep {
  k: PenaltyKind
  /** Percent of a day's wage, or days of wage. */
  v: number
}

/** What money can't make good. */
export const STATUS_PENALTY_KINDS: readonly (PenaltyKind | null)[] = ['promo', 'dismiss_with', 'dismiss_without']

/** Whether a penalty is an amount, which can be changed. */
export const isFine = (kind: PenaltyKind | null): boolean => kind === 'pct' || kind === 'days'

/** A step of the model schedule: "W" warns, "p25" is a quarter of a day's wage, "d2" two days. */
export function parsePenaltyCode(token: string): PenaltyStep {
  const plain = { W: 'warning', P: 'promo', F: 'dismiss_with', X: 'dismiss_without', '-': 'none' } as const
  if (Object.hasOwn(plain, token)) return { k: plain[token as keyof typeof plain], v: 0 }
  return { k: token.startsWith('p') ? 'pct' : 'days', v: num(token.slice(1)) }
}

/** The kinds as somebody chooses them, before an amount is known. */
export const PENALTY_KIND_TEXTS: Record<PenaltyKind, Record<Lang, string>> = {
  warning: { ar: 'إنذار كتابي', en: 'Written warning' },
  pct: { ar: 'من الأجر اليومي', en: 'of daily wage' },
  days: { ar: 'خصم أيام', en: 'days wage' },
  promo: { ar: 'حرمان من الترقية/العلاوة مرة واحدة', en: 'No promotion / raise once' },
  dismiss_with: { ar: 'فصل مع المكافأة', en: 'Dismissal with award' },
  dismiss_without: { ar: 'فصل دون مكافأة (م80)', en: 'Dismissal without award (art. 80)' },
  none: { ar: '—', en: '—' },
}

export function penaltyLabel({ k, v }: { k: PenaltyKind | null; v: unknown }, lang: string = 'ar'): string {
  const n = num(v)
  const isArabic = lang === 'ar'
  if (k === 'pct') return isArabic ? `${ltr(`${n}%`)} من الأجر اليومي` : `${n}% of daily wage`
  if (k === 'days') return fillCounts(isArabic ? `خصم ${DAYS_AFTER}` : '{n:# day|# days} wage', { n })
  return (PENALTY_KIND_TEXTS[k ?? 'none'] ?? PENALTY_KIND_TEXTS.none)[isArabic ? 'ar' : 'en']
}

/** The penalty that a record bears. */
export const penaltyOf = (record: Pick<ViolationRecord, 'penalty_kind' | 'penalty_value'>, lang: string): string =>
  penaltyLabel({ k: record.penalty_kind, v: record.penalty_value }, lang)

/** What holds for a company: its own limits and, until it sets some, those of the law. */
export type Limits = Omit<DisciplineSettings, 'id' | 'tenant_id' | 'created_at' | 'updated_at'>

export const DISCIPLINE_DEFAULTS: Limits = {
  wage_basis: 'gross',
  repeat_window_days: 180,
  max_fine_days_violation: 5,
  max_fine_days_month: 5,
  investigation_above_days: 1,
  expiry_days: 30,
  auto_suggest: true,
  auto_late_grace: 5,
}

export const withDisciplineDefaults = (settings?: Partial<DisciplineSettings> | null): Limits => ({
  ...DISCIPLINE_DEFAULTS,
  ...settings,
})

export const monthlyWageBase = (
  { salary }: Partial<Pick<Employee, 'salary'>>,
  { wage_basis }: Pick<Limits, 'wage_basis'>,
  allowances = 0,
): number => num(salary) + (wage_basis === 'basic' ? 0 : allowances)

// In whole halalas, so that halves go up as they do on the server.

export const dailyWageOf = (monthlyWage: number): number => Math.round(toHalalas(monthlyWage) / 30) / 100

interface Occurrence {
  employeeId: string
  /** The item by its id, or else by its code. */
  catalogId?: string | null
  code?: string | null
  date: string
  windowDays?: number
}

/** What tells whether a violation is a repetition. */
export type PastViolation = Pick<ViolationRecord, 'employee_id' | 'catalog_id' | 'code' | 'occurred_on' | 'status'>

/** Which time it is: each repetition within the window of the one before goes on counting. */
export function occurrenceNumber(history: readonly PastViolation[], violation: Occurrence): number {
  const { employeeId, catalogId, code, date, windowDays = DISCIPLINE_DEFAULTS.repeat_window_days } = violation
  const days = history
    .filter(record => record.employee_id === employeeId && record.occurred_on <= date)
    .filter(record => (catalogId ? record.catalog_id === catalogId : record.code === code))
    .filter(({ status }) => status !== 'rejected' && status !== 'cancelled')
    .map(({ occurred_on }) => occurred_on)
    .sort()
  let count = 0
  let previous = ''
  for (const day of [...days, date]) {
    count = previous && diffDays(previous, day) <= windowDays ? count + 1 : 1
    previous = day
  }
  return count
}

/** What the ladder says; whoever goes on beyond it stays on its last step. */
export const stepForOccurrence = ({ penalties }: Pick<ScheduleItem, 'penalties'>, n: number): PenaltyStep =>
  penalties[Math.min(Math.max(n, 1), penalties.length) - 1] ?? { k: 'none', v: 0 }

export function stepAmount({ k, v }: PenaltyStep, dailyWage: number): number {
  const share = k === 'days' ? num(v) * 100 : k === 'pct' ? num(v) : 0
  return Math.round((toHalalas(dailyWage) * share) / 100) / 100
}

/** Beyond a limit in days of wage. What only rounding adds isn't. */
const exceeds = (amount: number, dailyWage: number, days: number) => amount > dailyWage * num(days) + 0.005

export type Tier = NonNullable<ViolationRecord['tier']>

export function penaltyTier(
  { k }: { k: PenaltyKind | null },
  amount: number,
  dailyWage: number,
  { investigation_above_days }: Pick<Limits, 'investigation_above_days'> = DISCIPLINE_DEFAULTS,
): Tier {
  if (STATUS_PENALTY_KINDS.includes(k)) return 'status'
  if (!isFine(k)) return 'light'
  return exceeds(amount, dailyWage, investigation_above_days) ? 'heavy' : 'fine'
}

interface Proposed {
  item: ScheduleItem
  employee: Pick<Employee, 'id'>
  monthlyWage: number
  history: readonly PastViolation[]
  date: string
  settings?: Partial<DisciplineSettings> | null
}

export type PenaltyProposal = ReturnType<typeof proposePenalty>

/** What the schedule says of a violation. */
export function proposePenalty({ item, employee, monthlyWage, history, date, settings }: Proposed) {
  const limits = withDisciplineDefaults(settings)
  const daily_wage = dailyWageOf(monthlyWage)
  const occurrence_no = occurrenceNumber(history, {
    employeeId: employee.id,
    catalogId: item.id,
    code: item.code,
    date,
    windowDays: num(limits.repeat_window_days),
  })
  const step = stepForOccurrence(item, occurrence_no)
  const amount = stepAmount(step, daily_wage)
  return {
    occurrence_no,
    penalty_kind: step.k,
    penalty_value: num(step.v),
    suggested_amount: amount,
    amount,
    daily_wage,
    tier: penaltyTier(step, amount, daily_wage, limits),
    plus_wage: item.plus_wage,
  }
}

/** What a violation takes of its month. */
export type CountedFine = Pick<ViolationRecord, 'id' | 'employee_id' | 'occurred_on' | 'amount' | 'status'>

/** What an employee loses for the violations of a month, those included that wait for a decision. */
export function monthFinedTotal(violations: readonly CountedFine[], employeeId: string, month: string): number {
  const counted = violations.filter(
    ({ employee_id, status, occurred_on }) =>
      employee_id === employeeId && occurred_on.startsWith(month) && status !== 'rejected' && status !== 'cancelled',
  )
  return sumMoney(counted, ({ amount }) => amount)
}

export const PENALTY_CHECK_TEXTS = {
  over_violation_cap: {
    ar: 'الغرامة تتجاوز أجر 5 أيام للمخالفة الواحدة (م46)',
    en: 'Fine exceeds 5 days wage for one violation (art. 46)',
  },
  over_month_cap: {
    ar: 'مجموع خصومات الشهر يتجاوز أجر 5 أيام (م46)',
    en: 'Month deductions exceed 5 days wage (art. 46)',
  },
  amount_overridden: { ar: 'المبلغ معدّل يدوياً عن الافتراضي', en: 'Amount was changed manually' },
  needs_investigation: {
    ar: 'يلزم محضر تحقيق وسماع أقوال العامل (م47)',
    en: 'Investigation record and hearing required (art. 47)',
  },
  expired: { ar: 'مضى أكثر من 30 يوماً (م49/م50)', en: 'More than 30 days have passed (art. 49/50)' },
} satisfies Record<string, Record<Lang, string>>

type CheckCode = keyof typeof PENALTY_CHECK_TEXTS

export interface PenaltyChecks {
  /** Allow an approval. */
  warnings: CheckCode[]
  /** The law's own steps that are missing: whoever approves all the same is asked. */
  blockers: CheckCode[]
}

/** What the checks compare a violation with. */
export interface CheckContext {
  /** At least those of the same employee and month. */
  violations: readonly CountedFine[]
  settings?: Partial<DisciplineSettings> | null
  today?: string
}

type Checked = Pick<ViolationRecord, 'id' | 'employee_id' | 'occurred_on' | 'amount' | 'daily_wage' | 'penalty_kind'> &
  Partial<Pick<ViolationRecord, 'discovered_on' | 'investigation_note' | 'overridden'>>

const found = (checks: [CheckCode, boolean | null | undefined][]) =>
  checks.flatMap(([code, holds]) => (holds ? code : []))

/** Which steps of the law a penalty lacks. It asks nothing of other violations, of which there are many. */
export function penaltyBlockers(
  violation: Checked,
  { settings, today }: Omit<CheckContext, 'violations'>,
): CheckCode[] {
  const { investigation_above_days, expiry_days } = withDisciplineDefaults(settings)
  const { occurred_on, discovered_on, penalty_kind, investigation_note } = violation
  const known = discovered_on || occurred_on
  const needsHearing =
    exceeds(num(violation.amount), num(violation.daily_wage), investigation_above_days) ||
    STATUS_PENALTY_KINDS.includes(penalty_kind)
  return found([
    ['needs_investigation', needsHearing && !investigation_note?.trim()],
    ['expired', today && known ? diffDays(known, today) > num(expiry_days) : false],
  ])
}

/** Which limits of the law a penalty passes, and which of its steps it lacks. */
export function penaltyChecks(violation: Checked, context: CheckContext): PenaltyChecks {
  const { max_fine_days_violation, max_fine_days_month } = withDisciplineDefaults(context.settings)
  const { id, employee_id, occurred_on, overridden } = violation
  const daily = num(violation.daily_wage)
  const amount = num(violation.amount)
  const others = context.violations.filter(other => other.id !== id)
  const month = monthFinedTotal(others, employee_id, occurred_on.slice(0, 7)) + amount
  return {
    warnings: found([
      ['over_violation_cap', daily > 0 && exceeds(amount, daily, max_fine_days_violation)],
      ['over_month_cap', daily > 0 && exceeds(month, daily, max_fine_days_month)],
      ['amount_overridden', overridden],
    ]),
    blockers: penaltyBlockers(violation, context),
  }
}
