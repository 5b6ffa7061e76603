import { useMemo, useState } from 'react'
import type { InvoiceNote } from '../../foundation/backend/schema'
import { pagesOf, readServerPages, useServerPage } from '../../foundation/backend/serverPages'
import type { Sort } from '../../foundation/lists/table/sorting'

export type NoteFilter = InvoiceNote['type'] | 'all'

export type ListedNote = Pick<
  InvoiceNote,
  'id' | 'number' | 'type' | 'original_invoice_number' | 'customer_name' | 'date' | 'total' | 'currency_code' | 'reason'
>

/** What all notes come to, whichever are listed. */
export interface NoteSums {
  count: number
  /** In riyals, as the next. */
  credit: number
  debit: number
}

export const PAGE_SIZE = 50

interface Question {
  type: NoteFilter
  sort?: Sort
}

const notePages = pagesOf('invoice_notes_page', ({ type, sort }: Question) => ({
  p_type: type === 'all' ? null : type,
  p_sort: sort?.key ?? null,
  p_dir: sort?.dir ?? 'asc',
}))

/** The credit and debit notes of all years, or those of one type, one page at a time. */
export function useNotePage(type: NoteFilter) {
  const [sort, onSort] = useState<Sort>()
  const question = useMemo(() => ({ type, sort }), [type, sort])
  return {
    ...useServerPage(notePages, question, { size: PAGE_SIZE }),
    sort,
    onSort,
    readAll: () => readServerPages(notePages, question),
  }
}
