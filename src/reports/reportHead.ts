import type { LetterheadSettings, ReportSection, ReportSpec } from '../foundation/paper/reportSpec'
import type { Lang } from '../foundation/text/language'
import { withoutMarks } from '../foundation/text/ltr'
import { SAR } from '../foundation/text/numbers'

/** What every report of a period needs beside its figures. */
export interface ReportHead {
  lang: Lang
  settings: LetterheadSettings
  from: string
  to: string
  filters?: [label: string, value: unknown][]
}

/** A report whose sections the screen shows too. */
export interface BuiltReport extends ReportSpec {
  sections: ReportSection[]
}

/** An amount among the key figures of a report. */
export const kpiMoney = (amount: number): string => withoutMarks(SAR(amount))
