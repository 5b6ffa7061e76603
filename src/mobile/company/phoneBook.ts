/*
 * Filters the phone book and lists its departments, in the order in which they first appear.
 */
import { holdsWords } from '../../foundation/text/textSearch'

/** A colleague, as others reach him; what isn't known is empty. */
export interface PhoneBookEntry {
  id: string
  name: string
  job_title: string | null
  department: string | null
  phone: string | null
  extension: string | null
  email: string | null
}

export const phoneBookDepartments = (entries: readonly PhoneBookEntry[]): string[] =>
  [...new Set(entries.map(({ department }) => department ?? ''))].filter(Boolean)

export function inPhoneBook(entry: PhoneBookEntry, search: string, department: string): boolean {
  if (department && entry.department !== department) return false
  const { name, job_title, phone, extension } = entry
  // The words may be spread over several fields: 'stores عمر' finds Omar by department and name.
  // The email isn't searched.
  return holdsWords([name, job_title, phone, extension, entry.department], search)
}
