/*
 * Builds two printable papers as HTML strings: a notice about one violation and a sheet of an
 * employee's penalties. Each gathers its facts into rows, adds its own text or table and hands the
 * result to the letterhead. Both are in Arabic unless told otherwise, and word a violation from
 * the record's own code and title unless the caller passes a `titleOf`. They depend on their
 * arguments alone and neither fetch nor store anything.
 */
import type { Employee, ViolationRecord } from '../../foundation/backend/schema'
import { keyValueRowsHtml, letterheadHtml, signaturesHtml } from '../../foundation/paper/letterhead'
import { textHtml } from '../../foundation/paper/reportHtml'
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { escapeHtmlText } from '../../foundation/text/html'
import type { Lang } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { num, SAR } from '../../foundation/text/numbers'
import { oldestFirst } from '../../foundation/text/order'
import { DISCIPLINE_DEFAULTS, penaltyOf } from './penaltyRules'
import { disciplineText } from './texts'
import { SHOWN_STATUSES, shownStatus } from './violationRecords'

/**
 * May be absent in both papers. The notice can still take the name from the record, while the
 * sheet knows it only from here.
 */
type Person = Pick<Employee, 'name' | 'job_title'>

/** What the papers say of a violation: its code, and its words in their language. */
type TitleOf = (record: ViolationRecord) => string
/**
 * Code first, then title, each set apart so that mixed writing directions don't reorder them. A
 * missing part becomes an empty string.
 */
const storedTitle: TitleOf = ({ code, title }) => `${ltr(code ?? '')} ${apart(title ?? '')}`

/**
 * Empty rather than a zero figure for penalties that cost nothing, such as a warning.
 */
const fine = ({ amount }: ViolationRecord) => (num(amount) > 0 ? SAR(amount) : '')

interface NoticeOptions {
  /**
   * Replaces the stored wording, for instance to follow the language of the paper.
   */
  titleOf?: TitleOf
  /** Within how many days a repetition counts. */
  windowDays?: number
}

/** The letter by which an employee learns of a penalty. */
export function PenaltyNotice(
  record: ViolationRecord,
  employee: Person | null | undefined,
  settings: LetterheadSettings,
  lang: Lang = 'ar',
  { titleOf = storedTitle, windowDays = DISCIPLINE_DEFAULTS.repeat_window_days }: NoticeOptions = {},
): string {
  // The key's type is taken from `disciplineText`, so a text that doesn't exist fails to compile.
  const text = (key: Parameters<typeof disciplineText>[1]) => disciplineText(lang, key)
  // The name on the record comes before the employee's current one, the reverse of the list on
  // screen. `windowDays` is printed in the label of the occurrence number, so a company with its
  // own window must pass it, or the letter says 180.
  const facts = keyValueRowsHtml([
    [text('employee'), record.employee_name || employee?.name],
    [text('job_title'), employee?.job_title],
    [text('violation'), titleOf(record)],
    [text('occurred_on'), record.occurred_on],
    [fillTemplate(text('notice_times'), { n: windowDays }), record.occurrence_no],
    [text('penalty'), penaltyOf(record, lang)],
    [text('amount'), fine(record)],
    [text('notice_investigation'), record.investigation_note],
    [text('status'), SHOWN_STATUSES[shownStatus(record)][lang]],
  ])
  return letterheadHtml({
    title: text('notice_title'),
    settings,
    lang,
    body: [
      `<table><tbody>${facts}</tbody></table><p>${escapeHtmlText(text('notice_right'))}</p>`,
      signaturesHtml([text('sign_hr'), text('sign_approver'), text('sign_employee')]),
    ].join(''),
  })
}

/** All penalties of an employee that stand or wait. */
export function PenaltiesSheet(
  employee: Person | null | undefined,
  records: readonly ViolationRecord[],
  settings: LetterheadSettings,
  lang: Lang = 'ar',
  titleOf: TitleOf = storedTitle,
): string {
  const text = (key: Parameters<typeof disciplineText>[1]) => disciplineText(lang, key)
  // `filter` makes a new array, so sorting in place leaves the caller's records as they were. The
  // statuses dropped are those that `monthFinedTotal` leaves out too.
  const counted = records
    .filter(({ status }) => status !== 'rejected' && status !== 'cancelled')
    .sort((a, b) => oldestFirst(a.occurred_on, b.occurred_on))
  // Adds whole halalas and divides once at the end: 0.1 and 0.2 become 10 + 20 = 30, thus 0.3,
  // where adding the fractions would give 0.30000000000000004.
  const total = counted.reduce((sum, { amount }) => sum + Math.round(num(amount) * 100), 0) / 100
  // `whole` keeps dates and amounts from breaking across two lines.
  const cell = (value: unknown, whole = false) =>
    `<td${whole ? ' style="white-space: nowrap"' : ''}>${textHtml(value)}</td>`
  // Each record becomes a list of pieces, flattened and joined below. Its six cells must keep the
  // order of the headings.
  const lines = counted.map(record => [
    ...['<tr>', cell(record.occurred_on, true), cell(titleOf(record)), cell(record.occurrence_no)],
    ...[
      cell(penaltyOf(record, lang)),
      cell(fine(record), true),
      cell(SHOWN_STATUSES[shownStatus(record)][lang]),
      '</tr>',
    ],
  ])
  // Count and total come from the filtered list, so they agree with the rows beneath them.
  const facts = keyValueRowsHtml([
    [text('employee'), employee?.name],
    [text('job_title'), employee?.job_title],
    [text('sheet_count'), counted.length],
    [text('sheet_total'), SAR(total)],
  ])
  // A column added here needs a cell in each line and a wider `colspan` in the row that stands for
  // an empty list.
  const head = (['date', 'violation', 'sheet_time', 'penalty', 'sheet_amount', 'status'] as const).map(
    key => `<th>${escapeHtmlText(text(key))}</th>`,
  )
  return letterheadHtml({
    title: text('sheet_title'),
    settings,
    lang,
    body: [
      `<table><tbody>${facts}</tbody></table><table><thead><tr>${head.join('')}</tr></thead>`,
      `<tbody>${lines.flat().join('') || '<tr><td colspan="6">—</td></tr>'}</tbody></table>`,
    ].join(''),
  })
}
