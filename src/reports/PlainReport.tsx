import { useMemo } from 'react'
import { reportSettings } from '../foundation/lists/report/reportSettings'
import { useLanguage } from '../foundation/text/language'
import { ReportFigures } from './ReportFigures'
import type { BuiltReport, ReportHead } from './reportHead'
import type { ReportTabProps } from './reportTab'
import { MainTable } from './SectionTable'
import type { Report, ReportAnswer } from './useReport'

interface PlainReportProps<Figures> extends Pick<ReportTabProps, 'output'> {
  /** Of its table. */
  id: string
  rowKey: string
  report: Report<Figures>
  /** Kept outside the screen, as the report is built again whenever it is another one. */
  build: (head: ReportHead, figures: Figures) => BuiltReport
}

/** A report that is one table. */
export const PlainReport = <Figures,>({ report, ...table }: PlainReportProps<Figures>) => (
  <ReportFigures id={table.id} report={report}>
    {answer => <ShownReport {...table} {...answer} />}
  </ReportFigures>
)

type ShownReportProps<Figures> = Omit<PlainReportProps<Figures>, 'report'> & ReportAnswer<Figures>

function ShownReport<Figures>({ build, figures, period, ...table }: ShownReportProps<Figures>) {
  const { lang } = useLanguage()
  const report = useMemo(
    () => build({ lang, settings: reportSettings(), ...period }, figures),
    [build, lang, period, figures],
  )
  const note = [report.subtitle, ...(report.notes ?? [])].join('. ')
  return <MainTable {...table} report={report} note={note} />
}
