/*
 * Puts the oversight's figures, question and rows together as one ReportSpec. It loads and filters
 * nothing: the question only labels the report here, so the figures and rows handed in must
 * already be those that it asks for. Each section pairs a column list from oversightColumns with
 * rows of the same kind, and the two have to stay matched.
 */
import type { RequestType } from '../../foundation/backend/schema'
import type { LetterheadSettings, ReportSpec } from '../../foundation/paper/reportSpec'
import type { Lang } from '../../foundation/text/language'
import type { OversightFigures, OversightRow } from '../answers'
import { requestName } from '../requestName'
import type { OversightQuestion } from '../requestPages'
import { departmentLabel } from '../texts'
import type { oversightColumns } from './oversightColumns'
import { oversightText } from './texts'

interface OversightReport {
  lang: Lang
  settings: LetterheadSettings | null
  types: RequestType[]
  /**
   * To be built with the same lang and types as are passed here, or the headings and names in the
   * sections would differ from the title and the filters.
   */
  columns: ReturnType<typeof oversightColumns>
  figures: OversightFigures
  question: OversightQuestion
  rows: { overdue: OversightRow[]; lateDone: OversightRow[]; all: OversightRow[] }
}

/** The oversight as it stands on the screen, for paper and workbook. */
export function oversightReport({
  lang,
  settings,
  types,
  columns,
  figures,
  question,
  rows,
}: OversightReport): ReportSpec {
  const text = (key: Parameters<typeof oversightText>[1]) => oversightText(lang, key)
  // The questions and the departments come with the figures, unlike the three lists of requests,
  // which are handed in as rows.
  const { summary, info } = figures
  const empty = text('none')
  // Null where the oversight isn't narrowed. The && below then passes the null on instead of
  // looking up a name for it, while a p_type of "chairs" gives the type's name in the report's
  // language.
  const { p_type, p_dept } = question
  return {
    title: text('title_print'),
    lang,
    settings: settings ?? undefined,
    orientation: 'landscape',
    period: { from: question.p_from, to: question.p_to },
    filters: [
      [text('filter_type'), p_type && requestName(lang, types, { type_code: p_type })],
      [text('filter_dept'), p_dept && departmentLabel(lang, p_dept)],
    ],
    signatures: false,
    kpis: [
      { label: text('total'), value: summary.total },
      { label: text('open'), value: summary.open },
      { label: text('overdue'), value: summary.overdue, tone: 'bad' },
      { label: text('late_done'), value: summary.completedLate },
      { label: text('wait_req'), value: summary.waitingOnRequester },
    ],
    sections: [
      { title: text('sec_overdue'), columns: columns.overdue, rows: rows.overdue, empty },
      { title: text('sec_info'), columns: columns.info, rows: info, empty },
      { title: text('sec_dept'), columns: columns.dept, rows: summary.byDept, empty },
      { title: text('sec_late_done'), columns: columns.lateDone, rows: rows.lateDone, empty },
      { title: text('sec_all'), columns: columns.all, rows: rows.all, empty },
    ],
  }
}
