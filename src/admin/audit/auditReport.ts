/*
 * Turns audit entries into the wording and layout of a report. The small label functions give
 * tables, actions and moments their readable form, and `auditReportSpec` uses them both for the
 * columns and for the line of filters in the heading. It fetches and filters nothing: rows, count
 * and date range arrive ready from the caller and are laid out as they are.
 */
import type { Procedures } from '../../foundation/backend/schema'
import type { DateRange } from '../../foundation/lists/filters/periods'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import type { LetterheadSettings, ReportSpec } from '../../foundation/paper/reportSpec'
import { riyadhTimestamp } from '../../foundation/text/dates'
import type { Lang } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { auditChangesText } from './auditChanges'
import { AUDIT_ACTIONS, AUDIT_TABLE_LABELS } from './auditLabels'
import type { AuditFilter } from './auditSearch'
import { auditText } from './texts'

export type ListedEntry = Procedures['audit_page']['Returns']['rows'][number]

/** What the people of a company call a column. */
export type NameOf = (column: string) => string

/**
 * A table without a label appears under its stored name, so a new table still reads as something.
 */
export const tableLabel = (table: string, lang: Lang): string => AUDIT_TABLE_LABELS[table]?.[lang] ?? table
export const actionLabel = (action: ListedEntry['action'], lang: Lang): string =>
  AUDIT_ACTIONS[action]?.[lang] ?? action

/** The moment in Riyadh. */
export const whenText = ({ created_at }: ListedEntry): string => riyadhTimestamp(created_at).slice(0, 16)

interface AuditReport {
  lang: Lang
  settings: LetterheadSettings
  filter: AuditFilter
  /**
   * The period is printed from these days; `filter.period` is not read here.
   */
  range: DateRange
  rows: ListedEntry[]
  /**
   * Printed as given and not taken from the length of `rows`, so the caller must keep the two in
   * step.
   */
  count: number
  nameOf: NameOf
}

/** What a search found, for paper and workbooks. */
export function auditReportSpec({ lang, settings, filter, range, rows, count, nameOf }: AuditReport): ReportSpec {
  const text = (key: Parameters<typeof auditText>[1]) => auditText(lang, key)
  const { actor, field, table, action } = filter
  // The columns marked `ltr` hold timestamps and ids, whose parts must keep their order in an
  // Arabic report too.
  const columns: ReportColumn<ListedEntry>[] = [
    { key: 'created_at', label: text('when'), text: whenText, ltr: true, width: 17 },
    { key: 'actor_email', label: text('user'), text: entry => entry.actor_email || '—', width: 30 },
    { key: 'action', label: text('action'), text: entry => actionLabel(entry.action, lang) },
    {
      key: 'table_name',
      label: text('record'),
      width: 30,
      // An entry without a row name shows the table alone, with no dangling dash.
      text: ({ table_name, row_name }) => tableLabel(table_name, lang) + (row_name ? ` — ${row_name}` : ''),
    },
    { key: 'row_id', label: text('id'), text: entry => entry.row_id.slice(0, 12), ltr: true },
    { key: 'changes', label: text('changes'), text: entry => auditChangesText(entry, nameOf, lang), width: 60 },
  ]
  // Each filter is a triple of label, stored choice and shown text. The stored choice decides
  // whether it is printed: with actor "all" and action "UPDATE", only the action remains. The
  // check for "all" before `actionLabel` also narrows the type to real actions.
  return {
    title: text('title'),
    subtitle: text('subtitle'),
    lang,
    settings,
    orientation: 'landscape',
    period: range,
    filters: [
      [text('user'), actor, actor],
      [text('field'), field, nameOf(field)],
      [text('record'), table, tableLabel(table, lang)],
      [text('action'), action, action === 'all' ? '' : actionLabel(action, lang)],
    ].flatMap(([label, chosen, shown]): [string, string][] => (chosen === 'all' ? [] : [[label, shown]])),
    kpis: [{ label: text('count'), value: formatInt(count) }],
    sections: [{ index: true, columns, rows }],
  }
}
