import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { InvoiceNote } from '../../foundation/backend/schema'
import { readServerPages, type ServerPage, useServerPage } from '../../foundation/backend/serverPages'
import type { Sort } from '../../foundation/kit/sorting'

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

async function readPage(
  { type, sort }: Question,
  p_limit: number,
  p_offset: number,
): Promise<ServerPage<ListedNote, NoteSums>> {
  const { data, error } = await supabase.rpc('invoice_notes_page', {
    ...{ p_type: type === 'all' ? null : type, p_sort: sort?.key ?? null, p_dir: sort?.dir ?? 'asc' },
    ...{ p_limit, p_offset },
  })
  if (error) throw error
  return data
}

/** The credit and debit notes of all years, or those of one type, one page at a time. */
export function useNotePage(type: NoteFilter) {
  const [sort, onSort] = useState<Sort>()
  const question = useMemo(() => ({ type, sort }), [type, sort])
  return {
    ...useServerPage(readPage, question, { size: PAGE_SIZE }),
    ...{ sort, onSort },
    readAll: () => readServerPages(readPage, question),
  }
}
