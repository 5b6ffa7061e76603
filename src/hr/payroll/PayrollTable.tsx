import { type ReactNode, useDeferredValue, useMemo, useState } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { calledAmong } from '../../foundation/records/namesakes'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { type Lang, type Translate, useLanguage } from '../../foundation/text/language'
import { formatAmount, num } from '../../foundation/text/numbers'
import { textSearch } from '../../foundation/text/textSearch'
import { useWorkspace } from '../../foundation/workspace'
import { allowancesTotal } from '../allowances'
import type { PayrollLine, SharesByEmployee, TypedShares } from './payrollLines'
import { payrollText } from './texts'

/** The shares of social insurance as somebody corrected them. */
export interface CorrectedShares {
  typed: SharesByEmployee
  onType: (employeeId: string, changes: TypedShares) => void
}

interface PayrollTableProps {
  month: string
  lines: PayrollLine[]
  withGosi: boolean
  withLate: boolean
  /** Given while the shares of social insurance can still be changed. */
  shares?: CorrectedShares
  empty: string
  /** What the screen shows, before the search. */
  controls: ReactNode
  /** What its figures are made of, behind it. */
  choices?: ReactNode
}

/** The lines of a run, stored or still to be approved. */
export function PayrollTable({ month, lines: paid, withGosi, withLate, shares, empty, ...props }: PayrollTableProps) {
  const { t, lang } = useLanguage()
  const me = useWorkspace().acting?.id
  const { rows: employees } = useSharedTable('employees')
  const lines = useMemo(
    () => paid.map(line => ({ ...line, name: calledAmong(employees, { id: line.employee_id, name: line.name }) })),
    [paid, employees],
  )
  const [query, setQuery] = useState('')
  const sought = useDeferredValue(query)
  const names = lines.map(({ name }) => name).join('\n')
  const search = useMemo(() => textSearch(names.split('\n')), [names])
  const found = useMemo(
    () => (sought.trim() ? search(sought, lines.length).map(place => lines[place]) : lines),
    [search, sought, lines],
  )
  const unused = AMOUNTS.filter(key => !lines.some(line => line[key])).join()
  const columns = useMemo(
    () => payrollColumns(t, lang, { withGosi, withLate, shares, me, unused: unused.split(',') }),
    [t, lang, withGosi, withLate, shares, me, unused],
  )
  return (
    <ReportTable
      id="payroll"
      title={t('payroll_tab')}
      subtitle={month}
      exportName={`payroll-${month}`}
      rowKey="employee_id"
      orientation="landscape"
      // Each key in a share lays the page out anew.
      pageSize={shares ? 50 : undefined}
      columns={columns}
      rows={found}
      empty={empty}
      toolbar={
        <>
          {props.controls}
          <SearchBox
            testId="payroll-search"
            value={query}
            onChange={setQuery}
            placeholder={payrollText(lang, 'find')}
          />
          {props.choices}
        </>
      }
      filters={[[t('search'), query]]}
    />
  )
}

/** What an employee earns without a day missed; older runs don't tell. */
const grossOf = (line: PayrollLine): number | null =>
  line.salary === undefined ? null : fromHalalas(toHalalas(line.salary + allowancesTotal(line)))

/** What a month adds to pay or takes off it. */
const AMOUNTS = ['absence_deduction', 'advance_deduction', 'bonus', 'penalty', 'overtime', 'late_deduction'] as const

interface ShownColumns extends Pick<PayrollTableProps, 'withGosi' | 'withLate' | 'shares'> {
  /** Who looks at it: nobody corrects his own shares. */
  me?: string
  /** Amounts that no line has. */
  unused: string[]
}

/** Where there isn't room for all columns, those go first that say nothing, then what the net is counted from. */
function payrollColumns(
  t: Translate,
  lang: Lang,
  { withGosi, withLate, shares, me, unused }: ShownColumns,
): ReportColumn<PayrollLine>[] {
  /** What is added or taken off; nothing stands for 0, so that the few amounts are seen. */
  const change = (
    key: (typeof AMOUNTS)[number],
    label: string,
    sign: 1 | -1,
    testId?: string,
  ): ReportColumn<PayrollLine> => ({
    key,
    label,
    type: 'money',
    total: 'sum',
    card: unused.includes(key) ? 'none' : undefined,
    value: line => sign * num(line[key]) || null,
    render: line => {
      const amount = num(line[key])
      const text = amount ? `${sign > 0 ? '+' : '-'}${formatAmount(amount)}` : '—'
      const look = amount ? (sign > 0 ? 'text-emerald-700' : 'text-rose-700') : 'text-slate-400'
      return (
        <span data-testid={testId && `${testId}-${line.employee_id}`} className={look}>
          {text}
        </span>
      )
    },
  })
  const share = (
    key: 'gosi_employee' | 'gosi_employer',
    who: keyof TypedShares,
    label: string,
  ): ReportColumn<PayrollLine> => ({
    // Sorted by what is being typed, the line would leave from under the hand.
    key,
    label,
    type: 'money',
    total: 'sum',
    strong: true,
    noSort: Boolean(shares),
    value: line => line[key],
    render:
      shares &&
      (line => {
        if (line.employee_id === me) return formatAmount(line[key])
        const typed = shares.typed[line.employee_id]?.[who]
        const type = (text: string) => shares.onType(line.employee_id, { [who]: text })
        const counted = line[key].toFixed(2)
        return (
          <AmountInput
            data-testid={`${key}-${line.employee_id}`}
            aria-label={`${label}: ${line.name}`}
            value={typed ?? counted}
            onText={type}
            // More than the pay, or no number at all, doesn't stay as if it counted.
            onBlur={() => typed && num(typed) !== line[key] && type(counted)}
            className="w-22 rounded-md border border-slate-300 bg-white px-2 py-1 text-sm"
          />
        )
      }),
  })
  return [
    { key: 'name', label: t('employee'), strong: true, card: 'name' },
    { key: 'gross', label: t('gross_salary'), type: 'money', total: 'sum', card: 'none', value: grossOf },
    { key: 'absences', label: t('absence_days'), type: 'num', card: 'none' },
    change('absence_deduction', t('absence_deduction'), -1),
    change('advance_deduction', t('advance_deduction'), -1),
    change('bonus', t('req_bonus'), 1),
    change('penalty', t('req_penalty'), -1, 'pen'),
    change('overtime', payrollText(lang, 'overtime'), 1, 'ot'),
    ...(withLate ? [change('late_deduction', payrollText(lang, 'late'), -1)] : []),
    ...(withGosi
      ? [share('gosi_employee', 'employee', t('gosi_employee')), share('gosi_employer', 'employer', t('gosi_employer'))]
      : []),
    { key: 'net', label: t('net'), type: 'money', total: 'sum', strong: true, card: 'figure' },
  ]
}
