/*
 * Turns employees into directory entries, and searches, sorts, groups and checks them. Employees
 * pass through toDirectoryEntry first, which trims every text and makes what is missing '', so the
 * later steps need no tests for null. Filtering and sorting give lists of the same entry objects,
 * which lets the prepared search text be kept per object. The comparison by normalizeText is
 * shared with the import, so a search and a sheet agree on which spellings are equal.
 */
import type { Employee } from '../../foundation/backend/schema'
import { groupBy } from '../../foundation/perList'
import { phoneDigits } from '../../foundation/reference/phoneNumbers'
import { isEmailAddress } from '../../foundation/text/emailAddress'
import { arabicOrder } from '../../foundation/text/order'
import { plain } from '../../foundation/text/textSearch'
import type { Contact } from '../useHubCards'

/** Somebody of the company, as colleagues reach him. What isn't known is ''. */
export interface DirectoryEntry {
  id: string
  employee_id: string
  name: string
  department: string
  section: string
  job_title: string
  extension: string
  mobile: string
  email: string
  office: string
  manager: string
  /** Whether the directory is to list him. */
  visible: boolean
  /** Whether it does: not those who have left. */
  shown: boolean
}

/**
 * Both flags may be absent. They are compared with false below, so an absent one counts as yes.
 */
type Listed = Contact & Partial<Pick<Employee, 'active' | 'directory_visible'>>

const text = (value: string | null | undefined): string => value?.trim() ?? ''

export function toDirectoryEntry(employee: Listed): DirectoryEntry {
  // Kept apart from shown: somebody who has left can still be marked visible, and is then not
  // shown.
  const visible = employee.directory_visible !== false
  return {
    id: employee.id,
    employee_id: text(employee.employee_code),
    name: text(employee.name),
    department: text(employee.department),
    section: text(employee.section),
    job_title: text(employee.job_title),
    extension: text(employee.extension),
    mobile: text(employee.phone),
    email: text(employee.email),
    office: text(employee.office),
    manager: text(employee.manager_name),
    visible,
    shown: visible && employee.active !== false,
  }
}

/**
 * An entry without a name is dropped even when hidden ones are asked for. The flag lets in both
 * those who have left and those who are hidden.
 */
export const directoryEntries = (employees: readonly Listed[], includeHidden = false): DirectoryEntry[] =>
  employees.map(toDirectoryEntry).filter(({ name, shown }) => name && (shown || includeHidden))

/** How names, codes, headings and what is searched for are compared. */
export const normalizeText = (value: string): string => plain(value.normalize('NFKC')).replace(/\s+/g, ' ').trim()

/**
 * Normalizing has to come first, since \D also matches Arabic digits and would remove them. "+966
 * 50-123 4567" gives "966501234567".
 */
export const digitsOnly = (value: string): string => normalizeText(value).replace(/\D/g, '')

/**
 * Values are compared exactly here, after trimming: two spellings of a department that a search
 * treats as equal are listed as two.
 */
const distinct = (values: string[]): string[] => [...new Set(values)].filter(Boolean).sort(arabicOrder.compare)

export const directoryDepartments = (entries: readonly DirectoryEntry[]): string[] =>
  distinct(entries.map(({ department }) => department))

/**
 * An empty department means the sections of all departments.
 */
export const directorySections = (entries: readonly DirectoryEntry[], department: string): string[] =>
  distinct(entries.filter(entry => !department || entry.department === department).map(({ section }) => section))

export interface DirectoryFilter {
  query?: string
  department?: string
  section?: string
  status?: 'all' | 'active' | 'inactive'
}

/**
 * Manager and employee ID aren't searched. A field added here is found by its words; the search by
 * digits has its own two fields in searchedText.
 */
const SEARCHED = ['name', 'department', 'section', 'job_title', 'extension', 'mobile', 'email', 'office'] as const

/** What searches look through is prepared once for an entry, not at every key. */
const searched = new WeakMap<DirectoryEntry, { words: string; extension: string; mobile: string }>()

/**
 * The text is built at the first search and kept as long as the entry lives. An entry mustn't be
 * changed in place afterwards, or searches go on finding its old values; toDirectoryEntry makes a
 * new object, which starts afresh.
 */
function searchedText(entry: DirectoryEntry) {
  let known = searched.get(entry)
  if (!known) {
    // No typed text holds a null character, so nothing is found across two fields.
    const words = normalizeText(SEARCHED.map(field => entry[field]).join('\0'))
    // For 966501234567 the last form is 0501234567. The forms are joined by spaces, and a query of
    // digits has none, so it can't match across two of them.
    const abroad = phoneDigits(entry.mobile)
    // With its country code or without it, as it isn't always written.
    const mobile = [digitsOnly(entry.mobile), abroad, abroad.replace(/^966/, '0')].join(' ')
    known = { words, extension: digitsOnly(entry.extension), mobile }
    searched.set(entry, known)
  }
  return known
}

export function filterDirectory(
  entries: DirectoryEntry[],
  { query = '', department = '', section = '', status = 'all' }: DirectoryFilter,
): DirectoryEntry[] {
  // The query is normalized the same way as the entries, once for the whole list.
  const words = normalizeText(query)
  const digits = digitsOnly(query)
  return entries.filter(entry => {
    if (department && entry.department !== department) return false
    if (section && entry.section !== section) return false
    // "inactive" takes everybody who isn't shown, so it covers the hidden as well as those who
    // have left.
    if (status !== 'all' && entry.shown !== (status === 'active')) return false
    // A blank query lets everybody through who passed the other filters, without preparing any
    // search text.
    if (!words) return true
    const known = searchedText(entry)
    // Digits count from three on, as one or two would hit nearly every phone number. Shorter ones
    // can still be found as words.
    return (
      known.words.includes(words) ||
      // A number is found however it is spaced.
      (digits.length >= 3 && (known.extension.includes(digits) || known.mobile.includes(digits)))
    )
  })
}

export const SORT_KEYS = ['name', 'department', 'job_title', 'extension'] as const
export type SortKey = (typeof SORT_KEYS)[number]

/** What is empty comes last, whichever way the rest runs. */
export function sortDirectory(entries: DirectoryEntry[], key: SortKey | '', descending = false): DirectoryEntry[] {
  // Without a key the caller gets its own array back, not a copy.
  if (!key) return entries
  const direction = descending ? -1 : 1
  // Copied because sort works in place and the list belongs to the caller.
  return [...entries].sort((a, b) => {
    // This result isn't multiplied by direction, which is what keeps empty values at the end. With
    // only a empty it is 1 - 0 = 1, so a goes after b; with both empty it is 0 and their order
    // stays.
    if (!a[key] || !b[key]) return Number(!a[key]) - Number(!b[key])
    return direction * arabicOrder.compare(a[key], b[key])
  })
}

export interface DirectoryBranch {
  department: string
  count: number
  sections: { section: string; entries: DirectoryEntry[] }[]
}

const NOWHERE = '—'

/**
 * People without a department or section share the group "—", so nobody drops out of the tree.
 */
const grouped = (entries: DirectoryEntry[], key: 'department' | 'section'): [string, DirectoryEntry[]][] =>
  [...groupBy(entries, entry => entry[key] || NOWHERE)].sort(([a], [b]) => arabicOrder.compare(a, b))

/**
 * Sorting by name comes before the grouping, and the sections are cut from groups already in that
 * order. The names stay sorted as long as groupBy keeps the order it is given.
 */
export const directoryTree = (entries: DirectoryEntry[]): DirectoryBranch[] =>
  grouped(sortDirectory(entries, 'name'), 'department').map(([department, people]) => ({
    department,
    count: people.length,
    sections: grouped(people, 'section').map(([section, members]) => ({ section, entries: members })),
  }))

/** What can be wrong with a row, by the codes that `ss_err_…` texts have. */
export type DirectoryFault =
  | 'name_required'
  | 'bad_email'
  | 'bad_mobile'
  | 'bad_extension'
  | 'bad_status'
  | 'duplicate_in_file'
  | 'ambiguous_name'
  | 'out_of_scope'

/**
 * The keys have to be written as normalizeText leaves a word, in lower case for instance, or no
 * status of a sheet would meet them.
 */
const STATUSES: Record<string, boolean> = {
  active: true,
  نشط: true,
  فعال: true,
  inactive: false,
  'غير نشط': false,
  'غير فعال': false,
}

/** Whether a status of a spreadsheet lists somebody; undefined for a word that is none. */
export const statusVisible = (status: string): boolean | undefined => STATUSES[normalizeText(status)]

export interface CheckedValues {
  name: string
  email?: string
  mobile?: string
  extension?: string
  status?: string
}

/**
 * Collects all faults of a row instead of stopping at the first, in the order of the tests. Just
 * the name is required: an optional value that is missing or '' is passed over.
 */
export function validateDirectoryRow(values: CheckedValues): DirectoryFault[] {
  const { name, email, mobile, extension, status } = values
  const faults: DirectoryFault[] = []
  if (!name.trim()) faults.push('name_required')
  if (email && !isEmailAddress(email)) faults.push('bad_email')
  if (mobile) {
    // Digits are counted without spaces and signs: "+966 50 123 4567" has 12 and passes, "12345"
    // has 5 and doesn't.
    const { length } = digitsOnly(mobile)
    if (length < 7 || length > 15) faults.push('bad_mobile')
  }
  // Normalized first, so "#٢١" is tested as "#21" and passes. A space inside, as in "2 1", fails.
  if (extension && !/^[\p{L}\d\-#*]{1,10}$/u.test(normalizeText(extension))) faults.push('bad_extension')
  // Compared with undefined because false is a valid answer: it is what "inactive" gives.
  if (status && statusVisible(status) === undefined) faults.push('bad_status')
  return faults
}
