import type { ReactNode, Ref } from 'react'
import type { DateRange } from '../foundation/reports/periods'
import type { ReportSpec } from '../foundation/reports/reportSpec'

/** What the reports centre gives to the report on show. */
export interface ReportTabProps {
  /** One period for all reports; an empty end is open. */
  period: DateRange
  setPeriod: (period: DateRange) => void
  /** Takes what builds the document of the report as it is shown, for the centre's Print and Excel buttons. */
  output: Ref<() => ReportSpec>
  /** Those buttons, for a report without the centre's period bar. */
  buttons: ReactNode
}

/** What reports with sums of the cash book get beside that. */
export interface CashTabProps extends ReportTabProps {
  /** Whether these count collections, payments and the like beside the money of the documents. */
  includeOther: boolean
}
