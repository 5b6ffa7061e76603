/*
 * Types what the column `invoice_notes_page` holds: one page of notes with sums.
 */
import type { ServerPage } from '../../foundation/backend/serverPages'
import type { ListedNote, NoteSums } from './notePages'

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    invoice_notes_page: ServerPage<ListedNote, NoteSums>
  }
}
