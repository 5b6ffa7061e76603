/*
 * Draws one page of notes as a report table, for the notes screen and for the window behind a
 * figure. It reads nothing itself: the caller passes the result of useNotePage, and turning pages,
 * sorting, retrying and exporting go back to that. A count of null means that nothing has arrived
 * yet, which decides between the failure screen, the loading text and the text for an empty list.
 */
import { type ReactNode, useMemo } from 'react'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import type { ReportSpec } from '../../foundation/paper/reportSpec'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { type ListedNote, PAGE_SIZE, type useNotePage } from './notePages'
import { notesText } from './texts'

interface NoteTableProps {
  id: string
  /**
   * The whole result of the hook, called by the parent, which can so use its summary as well.
   */
  notes: ReturnType<typeof useNotePage>
  /** Leaves out what a note was issued for. */
  brief?: boolean
  /** What was chosen in the toolbar, as the paper says it. */
  filters?: ReportSpec['filters']
  toolbar?: ReactNode
}

export function NoteTable({ id, notes, brief = false, filters, toolbar }: NoteTableProps) {
  const { t, lang } = useLanguage()
  // Kept between renders until the language or brief changes. Brief drops the invoice number and
  // the reason.
  const columns = useMemo(
    () => noteColumns(lang).filter(({ key }) => !brief || !['original_invoice_number', 'reason'].includes(key)),
    [lang, brief],
  )
  // Once a count is known, a later error leaves the table standing. This return has to stay below
  // the hooks, which must run in the same order on every render.
  if (notes.error && notes.count === null) return <NotLoaded id={id} onRetry={notes.retry} />
  return (
    <ReportTable
      id={id}
      title={notesText(lang, 'notes')}
      exportName="invoice-notes"
      noExport={brief}
      pageSize={PAGE_SIZE}
      columns={columns}
      rows={notes.rows}
      empty={notes.count === null ? t('ss_loading') : notesText(lang, 'none')}
      filters={filters}
      toolbar={toolbar}
      serverPage={{
        total: notes.count ?? 0,
        page: notes.page,
        setPage: notes.setPage,
        sort: notes.sort,
        onSort: notes.onSort,
      }}
      exportAll={notes.readAll}
    />
  )
}

/**
 * A function of the language, because the labels are fixed when the columns are built.
 */
const noteColumns = (lang: Lang): ReportColumn<ListedNote>[] => [
  { key: 'number', label: notesText(lang, 'number'), strong: true, ltr: true, card: 'plain' },
  {
    key: 'type',
    label: notesText(lang, 'type'),
    card: 'plain',
    // The stored type doubles as the key of its wording.
    text: ({ type }) => notesText(lang, type),
  },
  { key: 'original_invoice_number', label: notesText(lang, 'invoice'), ltr: true },
  { key: 'customer_name', label: notesText(lang, 'customer'), card: 'name' },
  { key: 'date', label: notesText(lang, 'date'), type: 'date', ltr: true, card: 'plain' },
  {
    key: 'total',
    label: notesText(lang, 'amount'),
    type: 'money',
    // As the note was written, while the figures above count it in riyals.
    currency: ({ currency_code }) => currency_code,
  },
  { key: 'reason', label: notesText(lang, 'reason') },
]
