import type { WorkPolicy } from '../../foundation/backend/schema'
import { isMissing } from '../../foundation/lists/table/columns'
import type { Bilingual } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'
import { WORK_POLICY_DEFAULTS } from '../workPolicy'

const OVERTIME_RATE = { ar: 'نسبة الإضافي بين 1 و3', en: 'Overtime rate must be 1-3' }

/** Within what each number of a policy makes sense. The table holds the same. */
const LIMITS = {
  ot_rate_weekday: [1, 3, OVERTIME_RATE],
  ot_rate_offday: [1, 3, OVERTIME_RATE],
  ot_rate_holiday: [1, 3, OVERTIME_RATE],
  ot_block_min: [1, 60, { ar: 'وحدة احتساب الإضافي بين 1 و60 دقيقة', en: 'Overtime block 1-60 min' }],
  ot_auto_minutes: [0, 240, { ar: 'السماح التلقائي بين 0 و240 دقيقة', en: 'Auto minutes 0-240' }],
  ot_daily_cap_min: [15, 720, { ar: 'سقف الإضافي اليومي بين 15 و720 دقيقة', en: 'Daily cap 15-720 min' }],
  ot_monthly_cap_min: [60, 20000, { ar: 'سقف الإضافي الشهري بين 60 و20000 دقيقة', en: 'Monthly cap 60-20000 min' }],
  wage_days: [20, 31, { ar: 'أيام الشهر لحساب الأجر بين 20 و31', en: 'Wage days 20-31' }],
  wage_hours: [4, 12, { ar: 'ساعات اليوم لحساب الأجر بين 4 و12', en: 'Wage hours 4-12' }],
  late_grace_min: [0, 120, { ar: 'سماح التأخير بين 0 و120 دقيقة', en: 'Grace 0-120 min' }],
  late_round_block: [1, 60, { ar: 'تقريب التأخير بين 1 و60 دقيقة', en: 'Late rounding 1-60 min' }],
  late_multiplier: [0, 3, { ar: 'معامل خصم التأخير بين 0 و3', en: 'Late multiplier 0-3' }],
  early_multiplier: [0, 3, { ar: 'معامل خصم الانصراف المبكر بين 0 و3', en: 'Early multiplier 0-3' }],
} satisfies { [Rule in keyof WorkPolicy]?: [from: number, to: number, fault: Bilingual] }

export type PolicyNumber = keyof typeof LIMITS
export type PolicyIssue = 'target' | PolicyNumber

const policyNumbers = Object.keys(LIMITS) as PolicyNumber[]

/** What keeps a policy from being saved. What is left empty is as the law has it. */
export function workPolicyIssue(
  values: { scope?: unknown; scope_key?: unknown } & { [Rule in PolicyNumber]?: unknown },
): PolicyIssue | null {
  if (values.scope !== 'company' && !textOf(values.scope_key).trim()) return 'target'
  const isOutside = (rule: PolicyNumber) => {
    const [from, to] = LIMITS[rule]
    const value = Number(values[rule])
    return !isMissing(values[rule]) && !(value >= from && value <= to)
  }
  return policyNumbers.find(isOutside) ?? null
}

export const policyFault = (issue: PolicyIssue): Bilingual =>
  issue === 'target'
    ? { ar: 'اختر الجهة التي تنطبق عليها السياسة', en: 'Choose who the policy applies to' }
    : LIMITS[issue][2]

/** The numbers of a policy with those of the law where none was entered, so that a saved policy tells all its rules. */
export const withLawfulNumbers = <Rules extends { [Rule in PolicyNumber]: number | null }>(rules: Rules): Rules => ({
  ...rules,
  ...Object.fromEntries(policyNumbers.map(rule => [rule, rules[rule] ?? WORK_POLICY_DEFAULTS[rule]])),
})

type Scope = WorkPolicy['scope']

/** Whom a policy is for, in one value: the scope, and behind a colon which of its kind. */
export const targetOf = ({ scope, scope_key }: Pick<WorkPolicy, 'scope' | 'scope_key'>): string =>
  `${scope}:${scope_key ?? ''}`

export function scopeOfTarget(target: string): Pick<WorkPolicy, 'scope' | 'scope_key'> {
  const scopes: Scope[] = ['branch', 'department', 'employee']
  const scope = scopes.find(one => target.startsWith(`${one}:`))
  return scope ? { scope, scope_key: target.slice(scope.length + 1) } : { scope: 'company', scope_key: null }
}
