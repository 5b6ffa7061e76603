/*
 * Edits the rules by which overtime and lateness are counted, and shows below the list what
 * currently holds for the company. A policy is stored with a scope and a key, but the form and the
 * table handle both as one target value such as `branch:` and an id. `policyTargets` builds these
 * values with their labels, `targetOf` makes the same value from a saved policy, and
 * `scopeOfTarget` splits it again for checking and inserting. `PolicyNow` works from the loaded
 * policies, so its text follows a save once the rows are updated.
 */
import { CircleCheck, ScrollText } from 'lucide-react'
import { useMemo } from 'react'
import type { Branch, Employee, WorkPolicy } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { type Found, findAmong } from '../../foundation/forms/FindInput'
import { Notice } from '../../foundation/kit/notices/Notice'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { calledAmong } from '../../foundation/records/namesakes'
import { statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatInt, SAR, textOf } from '../../foundation/text/numbers'
import { departmentsOf, IN_FORCE, registerActions, SQL_POLICIES } from '../registers'
import { useShiftTable } from '../shiftTables'
import { hourlyWage, overtimePay, resolveWorkPolicy, WORK_POLICY_DEFAULTS } from '../workPolicy'
import {
  type PolicyNumber,
  policyFault,
  scopeOfTarget,
  targetOf,
  withLawfulNumbers,
  workPolicyIssue,
} from './policyRules'
import { policyText } from './texts'

/**
 * Both added fields are derived from the scope and its key. `_target` is the value that the form
 * chooses by; `target` is for reading and for the search.
 */
interface ListedPolicy extends WorkPolicy {
  _target: string
  /** Whom it is for, in words. */
  target: string
}

/** How overtime and lateness are counted and paid: in the company, and otherwise in a branch, a department or for somebody. */
export function WorkPolicyEditor() {
  const { lang } = useLanguage()
  const { exists, rows: policies, ...source } = useShiftTable('work_policies')
  const { rows: employees } = useSharedTable('employees')
  const { rows: branches } = useSharedTable('branches')

  // One list feeds the search in the form, the names in the table and the label of a newly saved
  // policy, so the three cannot differ.
  const targets = useMemo(() => policyTargets(employees, branches, lang), [employees, branches, lang])
  const fields = useMemo(() => policyFields(targets), [targets])
  const columns = useMemo(() => policyColumns(lang), [lang])
  // A policy can outlive its target in the choices, as when an employee is made inactive or nobody
  // names a department any more. Its value is then not in the map, and the row shows the kind with
  // a dash, such as `Employee: —`.
  const listed = useMemo(() => {
    const names = new Map(targets.map(({ value, label }) => [value, label]))
    return policies.map(policy => {
      const _target = targetOf(policy)
      return { ...policy, _target, target: names.get(_target) ?? `${policyText(lang, policy.scope)}—` }
    })
  }, [policies, targets, lang])

  return (
    <div className="grid grid-cols-1 gap-4">
      <CrudListScreen
        id="policy"
        title={{ ar: 'سياسات الدوام والإضافي', en: 'Work-time policies' }}
        subtitle={{
          ar: 'سياسة للشركة، ويمكن تخصيصها لفرع أو قسم أو موظف (الأخص يغلب). الخانة الفارغة تعني القيمة الافتراضية. تُطبَّق على الجوال وكشف الحضور والرواتب.',
          en: 'One policy for the company, optionally overridden per branch, department or employee (most specific wins). An empty box means the default. Applies to the phone, attendance and payroll.',
        }}
        belongs={{
          ar: 'حدّد كيف يُحسب الإضافي والتأخير للشركة أو لفرع أو لموظف.',
          en: 'Set how overtime and lateness count, for the company, a branch or one employee.',
        }}
        newLabel={{ ar: 'سياسة جديدة', en: 'New policy' }}
        notEnabled={exists === false}
        sqlFile={SQL_POLICIES}
        {...listState(source)}
        kpis={[
          { id: 'all', icon: ScrollText, label: policyText(lang, 'saved_policies'), value: formatInt(policies.length) },
          {
            id: 'active',
            icon: CircleCheck,
            label: policyText(lang, 'active_policies'),
            value: formatInt(policies.filter(({ active }) => active).length),
          },
        ]}
        fields={fields}
        validate={values => {
          // The form holds just `_target`, while the check looks at `scope` and `scope_key`, so
          // the value is split first. The split comes last in the object so that it wins over a
          // scope among the values. `department:` with nothing behind it gives the fault `target`.
          const issue = workPolicyIssue({ ...values, ...scopeOfTarget(textOf(values._target)) })
          return issue && policyFault(issue)
        }}
        rows={listed}
        columns={columns}
        searchKeys={['target', 'scope']}
        exportName="work-policies"
        rowActions={registerActions(source.updateRow, ({ target }: ListedPolicy) => target)}
        onSave={async (record, policy, { _target }) => {
          // Numbers left empty are replaced on insert and on update alike. A policy therefore
          // keeps the numbers it was saved with, even if the defaults change later.
          const rules = withLawfulNumbers(record)
          // No scope is added on an update, in keeping with `readOnlyOnEdit` on the target field:
          // whom a policy is for is settled when it is created.
          if (policy) return source.updateRow(policy.id, rules)
          // `_target` is not a column, so it arrives apart from the record and has to be split
          // into scope and key before the row is inserted.
          const saved = await source.insertRow({ ...rules, ...scopeOfTarget(textOf(_target)), active: true })
          // The inserted row has no `target`, which is otherwise added when the list is built;
          // without it here the saved record would lack the name that the screen shows. A failed
          // insert is passed on as it is.
          return saved && { ...saved, target: targets.find(({ value }) => value === _target)?.label }
        }}
        onDelete={({ id }) => source.deleteRow(id)}
      />
      <PolicyNow policies={policies} />
    </div>
  )
}

/**
 * The salary also stands as 4800 in the wording of `example`, so the two must change together. By
 * the formula shown there, 30 days and 8 hours give 4800 ÷ 30 ÷ 8 = 20 an hour, and two hours at
 * 1.5 come to 60.
 */
const EXAMPLE = { salary: 4800 }
/**
 * Minutes by kind of day, with their sum in `total`. All of them fall on a workday, as the
 * sentence says.
 */
const TWO_HOURS = { weekday: 120, offday: 0, holiday: 0, total: 120 }

/** What holds for whoever has no policy of his own, with an example. */
function PolicyNow({ policies }: { policies: WorkPolicy[] }) {
  const { lang } = useLanguage()
  // The person asked for carries an id but no branch or department, so there is nothing for a
  // policy of those scopes to match. The date of today is passed so that the answer is for now.
  const policy = resolveWorkPolicy(policies, { id: '' }, todayISO())
  // Rounding drops the remains of binary fractions: 1.1 × 100 is 110.00000000000001, which would
  // otherwise stand in the sentence.
  const law = fillTemplate(policyText(lang, 'law'), {
    days: policy.wage_days,
    hours: policy.wage_hours,
    rate: Math.round(policy.ot_rate_weekday * 100),
  })
  const example = fillTemplate(policyText(lang, 'example'), {
    hour: SAR(hourlyWage(EXAMPLE, policy)),
    overtime: SAR(overtimePay(TWO_HOURS, EXAMPLE, policy).pay),
  })
  return (
    <Notice tone="info" testId="policy-now" title={policyText(lang, 'applied')}>
      <p>{law}</p>
      <p>
        {example}
        {policy.source === 'default' ? policyText(lang, 'defaults') : '.'}
      </p>
    </Notice>
  )
}

/** Whom a policy can be for. The value is that of `targetOf`. */
function policyTargets(employees: Employee[], branches: Branch[], lang: Lang): Found[] {
  // The value must have exactly the form that `targetOf` gives, or saved policies would not find
  // their names. The key is an id for branches and employees, but for a department its name, as
  // departments are known just from what employees have entered.
  const target = (scope: 'branch' | 'department' | 'employee', key: string, name: string) => ({
    value: `${scope}:${key}`,
    label: policyText(lang, scope) + name,
  })
  // Only employees whose `active` is exactly false are left out; an unset value keeps them.
  // `calledAmong` still gets the whole list, inactive ones included, to choose the name by.
  return [
    { value: 'company:', label: policyText(lang, 'company') },
    ...branches.map(({ id, name }) => target('branch', id, apart(name))),
    ...departmentsOf(employees).map(name => target('department', name, apart(name))),
    ...employees
      .filter(({ active }) => active !== false)
      .map(employee => target('employee', employee.id, apart(calledAmong(employees, employee)))),
  ]
}

/**
 * The default comes from the same table that `withLawfulNumbers` fills gaps from, so the form
 * proposes what an emptied box would be saved as. The type of `key` admits just rules that have
 * limits, so a field made here is also checked by `workPolicyIssue`.
 */
const number = <Key extends PolicyNumber>(key: Key, ar: string, en: string) => ({
  key,
  label: { ar, en },
  type: 'number' as const,
  default: WORK_POLICY_DEFAULTS[key],
})

const policyFields = (targets: Found[]) =>
  [
    {
      key: '_target',
      stored: false,
      label: { ar: 'تنطبق على', en: 'Applies to' },
      default: 'company:',
      required: true,
      readOnlyOnEdit: true,
      find: findAmong(targets),
      // When the target is no longer among the choices, the text already made for the row is shown
      // in place of the bare value.
      nameOf: (chosen, { target }) => targets.find(({ value }) => value === chosen)?.label ?? textOf(target),
    },
    {
      key: 'ot_enabled',
      type: 'yes_no',
      default: true,
      label: { ar: 'احتساب العمل الإضافي', en: 'Count overtime' },
    },
    number('ot_rate_weekday', 'نسبة الإضافي في أيام العمل (1.5 = 150%)', 'Overtime rate, workdays'),
    number('ot_rate_offday', 'نسبة الإضافي في يوم الراحة', 'Overtime rate, rest day'),
    number('ot_rate_holiday', 'نسبة الإضافي في الإجازة الرسمية', 'Overtime rate, holiday'),
    number('ot_block_min', 'وحدة احتساب الإضافي (دقيقة)', 'Overtime block (min)'),
    number(
      'ot_auto_minutes',
      'مهلة بعد نهاية الدوام قبل إغلاق الخروج تلقائيًا (دقيقة)',
      'Minutes after shift end before auto check-out',
    ),
    number('ot_daily_cap_min', 'سقف الإضافي اليومي (دقيقة، اختياري)', 'Daily overtime cap (min, optional)'),
    number('ot_monthly_cap_min', 'سقف الإضافي الشهري (دقيقة، اختياري)', 'Monthly overtime cap (min, optional)'),
    {
      key: 'ot_comp_leave',
      type: 'yes_no',
      label: { ar: 'تعويض الإضافي بإجازة بدل المال', en: 'Compensate overtime with leave, not pay' },
    },
    number('wage_days', 'أيام الشهر لحساب أجر الساعة', 'Month days for hourly wage'),
    number('wage_hours', 'ساعات اليوم لحساب أجر الساعة', 'Day hours for hourly wage'),
    number('late_grace_min', 'سماح التأخير (دقيقة، فارغ = من الوردية)', 'Late grace (min, empty = from shift)'),
    number('late_round_block', 'تقريب التأخير لأعلى (دقيقة)', 'Round lateness up (min)'),
    number('late_multiplier', 'معامل خصم التأخير (1 = بقدر الأجر)', 'Late deduction multiplier'),
    { key: 'early_deduct', type: 'yes_no', label: { ar: 'خصم الانصراف المبكر', en: 'Deduct early leave' } },
    number('early_multiplier', 'معامل خصم الانصراف المبكر', 'Early-leave multiplier'),
    {
      key: 'bio_required',
      type: 'yes_no',
      default: true,
      label: {
        ar: 'اشتراط بصمة الجوال لتسجيل الحضور والانصراف في تطبيق الموظف',
        en: 'Require the phone fingerprint for check-in / check-out in the employee app',
      },
    },
    { key: 'notes', type: 'textarea', label: { ar: 'ملاحظات', en: 'Notes' } },
  ] satisfies CrudField<ListedPolicy>[]

function overtimeText({ ot_enabled, ot_rate_weekday, ot_comp_leave }: ListedPolicy, lang: Lang): string {
  // Only an explicit false means off. A policy where this was never set counts as having overtime,
  // like the default of the form.
  if (ot_enabled === false) return policyText(lang, 'off')
  // A rate of 1.5 becomes 150, and a missing one is shown as the default that applies in its
  // place.
  const rate = Math.round((ot_rate_weekday ?? WORK_POLICY_DEFAULTS.ot_rate_weekday) * 100)
  return ot_comp_leave ? fillTemplate(policyText(lang, 'as_leave'), { rate }) : `${rate}%`
}

const policyColumns = (lang: Lang): ReportColumn<ListedPolicy>[] => [
  { key: 'target', label: { ar: 'تنطبق على', en: 'Applies to' }, strong: true },
  { key: 'overtime', label: { ar: 'نسبة الإضافي', en: 'Overtime' }, text: policy => overtimeText(policy, lang) },
  {
    key: 'ot_monthly_cap_min',
    label: { ar: 'السقف الشهري', en: 'Monthly cap' },
    // The cap is stored in minutes and shown in whole hours: 2400 reads as 40 h, and 100 is
    // rounded to 2 h. Null means that there is no cap.
    text: ({ ot_monthly_cap_min: cap }) =>
      cap === null ? '—' : fillCounts(policyText(lang, 'hours'), { n: Math.round(cap / 60) }),
  },
  {
    key: 'wage',
    label: { ar: 'أجر الساعة', en: 'Hourly basis' },
    // Shows the two divisors of the monthly salary, `÷30 ÷8` by default. They are kept left to
    // right so that days stay before hours on an Arabic page.
    text: ({ wage_days, wage_hours }) =>
      ltr(`÷${wage_days ?? WORK_POLICY_DEFAULTS.wage_days} ÷${wage_hours ?? WORK_POLICY_DEFAULTS.wage_hours}`),
  },
  statusColumn(IN_FORCE, lang, ({ active }) => (active ? 'on' : 'off')),
]
