import type { ReportColumn } from '../../foundation/lists/table/columns'
import { roundCents } from '../../foundation/text/numbers'
import type { PayrollRunSum } from '../jsonColumns'
import { type BuiltReport, kpiMoney, type ReportHead } from '../reportHead'
import { spendingText } from './texts'

interface RunRow {
  month: string
  count: number | null
  total: number
  gosiEe: number
  gosiEr: number
  advances: number
  net: number
}

const COLUMNS: ReportColumn<RunRow>[] = [
  { key: 'month', label: { ar: 'الشهر', en: 'Month' }, strong: true, ltr: true },
  { key: 'count', label: { ar: 'عدد الموظفين', en: 'Employees' }, type: 'num' },
  {
    key: 'total',
    label: { ar: 'إجمالي المسيّر', en: 'Gross run total' },
    type: 'money',
    total: 'sum',
    strong: true,
  },
  { key: 'gosiEe', label: { ar: 'تأمينات الموظف', en: 'GOSI (employee)' }, type: 'money', total: 'sum' },
  { key: 'gosiEr', label: { ar: 'تأمينات صاحب العمل', en: 'GOSI (employer)' }, type: 'money', total: 'sum' },
  { key: 'advances', label: { ar: 'سلف مستردّة', en: 'Advances recovered' }, type: 'money', total: 'sum' },
  { key: 'net', label: { ar: 'الصافي المدفوع', en: 'Net paid' }, type: 'money', total: 'sum' },
]

export function payrollReport(report: ReportHead & { runs: readonly PayrollRunSum[] }): BuiltReport {
  const { lang, settings, from, to, filters, runs } = report
  const text = (key: Parameters<typeof spendingText>[1]) => spendingText(lang, key)
  const sumOf = (field: 'total' | 'gosi_employee' | 'gosi_employer') =>
    kpiMoney(roundCents(runs.reduce((sum, run) => sum + run[field], 0)))
  const rows = runs.map(({ month, count, total, gosi_employee, gosi_employer, advances, net }) => ({
    month,
    count,
    total: roundCents(total),
    net: roundCents(net),
    gosiEe: roundCents(gosi_employee),
    gosiEr: roundCents(gosi_employer),
    advances,
  }))
  return {
    title: text('payroll'),
    subtitle: text('payroll_sub'),
    lang,
    settings,
    period: { from, to },
    filters,
    kpis: [
      { label: text('runs'), value: rows.length },
      { label: text('total_payroll'), value: sumOf('total'), tone: 'good' },
      { label: text('gosi_employee'), value: sumOf('gosi_employee') },
      { label: text('gosi_employer'), value: sumOf('gosi_employer') },
    ],
    sections: [{ title: text('payroll_runs'), index: true, empty: text('no_runs'), columns: COLUMNS, rows }],
  }
}
