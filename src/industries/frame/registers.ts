import { type CrudRowAction, EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import { textOf } from '../../foundation/text/numbers'

// What the registers of industries have in common.

export const NO_DATA = { ar: 'لا توجد بيانات بعد.', en: 'No data yet.' }
export const NAME = { ar: 'الاسم', en: 'Name' }
export const PHONE = { ar: 'الجوال', en: 'Mobile' }
export const ACTIVE = { ar: 'نشط', en: 'Active' }

export const tick = (yes: boolean): string => (yes ? '✓' : '—')

/** What is no longer in use stays in its list, dimmed. */
export const dimmed = ({ active }: { active: boolean }) => (active ? undefined : 'opacity-55')

export const editing = <Row>(canEdit: boolean): CrudRowAction<Row>[] => (canEdit ? [EDIT_ACTION] : [])

/** Names that differ only in blanks and the case of their letters are one. */
export function isNamed(name: unknown, rows: readonly { id: string; name: string }[], id?: string): boolean {
  const plain = (text: unknown) => textOf(text).trim().toLowerCase()
  return rows.some(row => row.id !== id && plain(row.name) === plain(name))
}
