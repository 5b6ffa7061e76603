import type { PayrollRunSum } from '../jsonColumns'
import { PlainReport } from '../PlainReport'
import type { ReportHead } from '../reportHead'
import type { ReportTabProps } from '../reportTab'
import { useReport } from '../useReport'
import { payrollReport } from './payrollReport'

const byRun = (head: ReportHead, runs: PayrollRunSum[]) => payrollReport({ ...head, runs })

export function PayrollTab({ period, output }: ReportTabProps) {
  const report = useReport('payroll_report', period)
  return <PlainReport id="rep-payroll-table" rowKey="month" report={report} output={output} build={byRun} />
}
