import type { ReactNode, Ref } from 'react'
import type { DateRange } from '../foundation/lists/filters/periods'
import type { ReportSpec } from '../foundation/paper/reportSpec'

/** What the reader chose for some of the reports. It is kept while the centre is open, whichever report is on show. */
export interface ReportChoices {
  /** Whether sums of the cash book count collections, payments and the like beside the money of the documents. */
  includeOther: boolean
  stockSearch: string
  /** What the trial balance and the statements are made of. */
  tbSource: 'journal' | 'derived'
}

/** What the reports centre gives to the report on show. */
export interface ReportTabProps {
  /** One period for all reports; an empty end is open. */
  period: DateRange
  setPeriod: (period: DateRange) => void
  choices: ReportChoices
  choose: (choice: Partial<ReportChoices>) => void
  /** Takes what builds the document of the report as it is shown, for the centre's Print and Excel buttons. */
  output: Ref<() => ReportSpec>
  /** Those buttons, for a report without the centre's period bar. */
  buttons: ReactNode
}
