/*
 * Builds the column lists for the five sections of the oversight: overdue requests, questions to
 * requesters, departments, requests completed late, and all requests. One call fixes the language
 * and the request types, and the small helpers at the top close over them, so no column needs them
 * passed again. Three sections show the same kind of row and open with the same number, type and
 * requester columns; the questions borrow two of these but read them from the request inside their
 * row. oversightReport takes the result whole and pairs each list with its rows.
 */
import type { RequestType } from '../../foundation/backend/schema'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { riyadhDate } from '../../foundation/text/dates'
import type { Lang } from '../../foundation/text/language'
import type { OversightFigures, OversightRow, OversightSummary } from '../answers'
import { momentText } from '../momentText'
import { requestName } from '../requestName'
import { REQUEST_STATUSES } from '../requestStatuses'
import { requestScreenText } from '../screenTexts'
import { departmentLabel } from '../texts'
import { oversightText } from './texts'

/** A question to a requester, with the request that it is about. */
export type AskedRow = OversightFigures['info'][number]
type DepartmentRow = OversightSummary['byDept'][number]

/** Of figures that there are none of; words are left out by themselves. */
const none = '—'

/** The columns of the oversight's sections, on the screen, on paper and in its workbook. */
export function oversightColumns(lang: Lang, types: RequestType[]) {
  // The key takes its type from oversightText itself, so a column with a key that has no text
  // doesn't compile.
  const text = (key: Parameters<typeof oversightText>[1]) => oversightText(lang, key)
  const departmentName = (department: string) => (department ? departmentLabel(lang, department) : none)
  // The label that comes with the row wins, in the language of the reader. Where it is empty or
  // null the department stands in, and where that is empty too, the dash. It has to be || here: ??
  // would let an empty label through as a blank cell.
  const stageName = (row: OversightRow) =>
    (lang === 'ar' ? row.stageLabel_ar : row.stageLabel_en) || departmentName(row.stageDept)

  /** Why a request is late. Its requester can be the one who is waited for. */
  const reason = ({ waitingOnRequester, lastDelayReason }: OversightRow) =>
    [waitingOnRequester && text('wait_req'), lastDelayReason].filter(Boolean).join(' — ')

  // Shared by lists of different rows. "as const" keeps key and card as literals instead of
  // widening them to string, so the same object fits the columns of requests and, with a text
  // added, those of questions.
  const number = { key: 'number', label: requestScreenText(lang, 'number'), ltr: true, card: 'plain' } as const
  const requester = { key: 'requester', label: requestScreenText(lang, 'requester'), card: 'name' } as const
  const type: ReportColumn<OversightRow> = {
    key: 'type_code',
    label: requestScreenText(lang, 'type'),
    // The whole row goes in, not just its code, so that requestName can add the kind of
    // maintenance after the name.
    text: row => requestName(lang, types, row),
  }
  // Null becomes the dash but 0 stays 0, since ?? replaces only null and undefined: a request that
  // is 0 hours late isn't shown as one without a figure. Generic, because requests, questions and
  // departments all have such a column.
  const hours = <Row extends object>(
    key: string,
    label: Parameters<typeof oversightText>[1],
    value: (row: Row) => number | null,
  ): ReportColumn<Row> => ({ key, label: text(label), type: 'qty', value: row => value(row) ?? none })

  // The reason column joins up to two causes. A requester who is waited for and a recorded reason
  // stand side by side with a dash between them; with only one of them the filter leaves no stray
  // dash, and with neither the cell is empty.
  const overdue: ReportColumn<OversightRow>[] = [
    ...[number, type, requester],
    { key: 'stage', label: text('c_stage'), text: stageName },
    // Most stages are named after it.
    { key: 'stageDept', label: text('c_dept'), card: 'none', text: ({ stageDept }) => departmentName(stageDept) },
    { key: 'waitingSince', label: text('c_since'), ltr: true, text: ({ waitingSince }) => momentText(waitingSince) },
    hours('hoursLate', 'c_late', ({ hoursLate }) => hoursLate),
    { key: 'reason', label: text('c_reason'), card: 'plain', text: reason },
    { key: 'lastDelayBy', label: text('c_reason_by'), text: ({ lastDelayBy }) => lastDelayBy },
  ]
  // A question keeps its request under "row", so the number and the requester need a text that
  // looks there. Body and askedBy lie on the question itself.
  const info: ReportColumn<AskedRow>[] = [
    { ...number, text: ({ row }) => row.number },
    { ...requester, text: ({ row }) => row.requester },
    { key: 'body', label: text('c_ask') },
    { key: 'askedBy', label: text('c_askedby') },
    { key: 'asked', label: text('c_asked'), ltr: true, text: ({ asked }) => momentText(asked) },
    {
      key: 'answeredAt',
      label: text('c_answered'),
      ltr: true,
      text: ({ answeredAt }) => momentText(answeredAt),
    },
    hours('hours', 'c_resp', (asked: AskedRow) => asked.hours),
    {
      key: 'state',
      label: text('c_state'),
      card: 'plain',
      // An answer settles the state whatever the deadline: a question with answeredAt set and
      // overdue true reads as replied. Being overdue only tells apart those that still have no
      // answer.
      text: asked => text(asked.answeredAt ? 'replied' : asked.overdue ? 'due_passed' : 'waiting'),
    },
  ]
  const dept: ReportColumn<DepartmentRow>[] = [
    { key: 'dept', label: text('c_dept'), card: 'name', text: row => departmentName(row.dept) },
    { key: 'open', label: text('c_open'), type: 'num' },
    { key: 'overdue', label: text('overdue'), type: 'num' },
    hours('avgWaitHours', 'c_wait', (row: DepartmentRow) => row.avgWaitHours),
    { key: 'stagesDone', label: text('c_stdone'), type: 'num' },
    { key: 'stagesLate', label: text('c_stlate'), type: 'num' },
  ]
  // The reason is the recorded one alone here; a wait for the requester isn't added to it as in
  // the overdue list.
  const lateDone: ReportColumn<OversightRow>[] = [
    ...[number, type, requester],
    hours('cycleHours', 'c_cycle', ({ cycleHours }) => cycleHours),
    { key: 'lateStages', label: text('c_stlate'), type: 'num' },
    { key: 'reason', label: text('c_reason'), text: ({ lastDelayReason }) => lastDelayReason },
  ]
  const all: ReportColumn<OversightRow>[] = [
    ...[number, type, requester],
    {
      key: 'status',
      label: requestScreenText(lang, 'status'),
      card: 'plain',
      text: ({ status }) => REQUEST_STATUSES[status][lang],
    },
    {
      key: 'stage',
      label: text('c_stage'),
      // Only a request in approval has a stage to name. A draft, or a request that is approved,
      // rejected or cancelled, gets an empty cell even if its row still carries a stage label.
      text: row => (row.status === 'in_progress' ? stageName(row) : ''),
    },
    hours('waitingHours', 'c_wait', ({ waitingHours }) => waitingHours),
    hours('cycleHours', 'c_cycle', ({ cycleHours }) => cycleHours),
    {
      key: 'createdAt',
      label: requestScreenText(lang, 'date'),
      ltr: true,
      text: ({ createdAt }) => riyadhDate(createdAt),
    },
  ]
  // They come in pages, whose order is the server's.
  const inPages = (columns: ReportColumn<OversightRow>[]) => columns.map(column => ({ ...column, noSort: true }))
  // The three lists of requests are marked, while questions and departments aren't. The marks go
  // on copies, so the column objects that the lists share stay as they were.
  return { overdue: inPages(overdue), info, dept, lateDone: inPages(lateDone), all: inPages(all) }
}
