/*
 * Works out what each row of a sheet would do to the register, without changing either. Rows and
 * employees are first indexed by normalized code and name, then each row is matched to a person,
 * and last it is judged. Two passes over all rows are needed before the first can be judged,
 * because a row can be refused on account of a later one. The items come out in the order of the
 * rows, and those that are new or updated carry the values to be saved.
 */
import type { Employee } from '../../foundation/backend/schema'
import type { Contact } from '../useHubCards'
import { type DirectoryFault, normalizeText, statusVisible, validateDirectoryRow } from './directory'
import type { SheetRow, SheetValues } from './directorySheet'

/** Which entries somebody may act on: all, or those of a department. */
export interface DirectoryScope {
  /**
   * When this is true, department isn't looked at. When it is false and department is null, no row
   * gets past the scope.
   */
  all: boolean
  department: string | null
}

/**
 * Leaves out the name and the employee code, so an update can neither rename nor renumber
 * somebody. A new person gets both through create.
 */
type ContactPatch = Partial<Omit<Contact, 'id' | 'name' | 'employee_code'> & Pick<Employee, 'directory_visible'>>
export type ChangedColumn = keyof ContactPatch

export interface ColumnChange {
  field: ChangedColumn
  from: string | boolean
  to: string | boolean
}

interface Planned {
  rowNo: number
  name: string
  /** What the register calls whom the row means, where that is another name: the wrong row can have got his code. */
  registered?: string
}

/**
 * The kind decides which other fields exist: only 'updated' has an id and a patch, and only
 * 'duplicate' and 'error' have faults.
 */
export type ImportItem = Planned &
  (
    | { kind: 'new'; create: ContactPatch & { name: string; employee_code?: string } }
    | { kind: 'updated'; id: string; changes: ColumnChange[]; patch: ContactPatch }
    | { kind: 'unchanged' }
    | { kind: 'duplicate' | 'error'; faults: DirectoryFault[] }
  )

/** What a row of the sheet says. An empty cell says nothing. */
export function directoryPatch(values: SheetValues): ContactPatch {
  const { department, section, job_title, extension, mobile, email, office, manager, status } = values
  // Renames the columns of the sheet to the fields of an employee: mobile becomes phone, manager
  // becomes manager_name.
  const texts = { department, section, job_title, extension, phone: mobile, email, office, manager_name: manager }
  return {
    ...Object.fromEntries(Object.entries(texts).filter(([, text]) => text)),
    ...(status && { directory_visible: statusVisible(status) }),
  }
}

/**
 * Gives what is stored in the form a patch has, so that the two can be compared. An absent
 * directory_visible reads as true, so "Active" changes nothing for such a person.
 */
const currentValue = (employee: Employee, field: ChangedColumn): string | boolean =>
  field === 'directory_visible' ? employee.directory_visible !== false : (employee[field] ?? '').trim()

const columnsOf = (patch: ContactPatch) => Object.entries(patch) as [ChangedColumn, string | boolean][]

/** What a sheet would do to the register, row by row, before anything is saved. */
export function planDirectoryImport(
  rows: readonly SheetRow[],
  employees: readonly Employee[],
  scope: DirectoryScope = { all: true, department: null },
): ImportItem[] {
  const byCode = new Map<string, Employee>()
  const byName = new Map<string, Employee[]>()
  for (const employee of employees) {
    const code = normalizeText(employee.employee_code ?? '')
    if (code) byCode.set(code, employee)
    // Names aren't unique, so each one leads to a list. Two or more in it can make a row
    // ambiguous.
    const name = normalizeText(employee.name)
    const namesakes = byName.get(name)
    if (namesakes) namesakes.push(employee)
    else byName.set(name, [employee])
  }

  const keyed = rows.map(({ rowNo, values }) => {
    const code = normalizeText(values.employee_id ?? '')
    const name = normalizeText(values.name ?? '')
    // The code identifies a row where there is one, else the name. The prefix keeps a name that
    // looks like a code from counting as that code.
    return { rowNo, values, code, name, key: code || `n:${name}` }
  })
  const times = new Map<string, number>()
  for (const { key } of keyed) times.set(key, (times.get(key) ?? 0) + 1)

  // A known code settles the match, whatever name the row has. Otherwise the name is tried.
  const found = keyed.map(row => {
    const coded = byCode.get(row.code)
    const namesakes = byName.get(row.name) ?? []
    // Whoever has another code is somebody else of that name.
    const named = row.code ? namesakes.filter(({ employee_code }) => !employee_code?.trim()) : namesakes
    const matches = coded ? [coded] : named
    // True when the match rests on the name. It is false for an unknown code without a free
    // namesake: that row is a new person in its own right.
    const byNameAlone = !coded && (named.length > 0 || !row.code)
    // Names the person meant, by id or, for somebody new, by name. Rows "EMP-8, Omar" and "EMP-9,
    // Omar" have different keys, but both can mean the one Omar without a code.
    return { ...row, matches, byNameAlone, means: matches.at(0)?.id ?? `n:${row.name}` }
  })
  const meant = new Map<string, number>()
  for (const { means } of found) meant.set(means, (meant.get(means) ?? 0) + 1)

  // The first test that fails decides, so an item never mixes reasons of different tests. The
  // scope comes last because it needs to know whom the row means.
  return found.map(({ rowNo, values, key, matches, byNameAlone, means }): ImportItem => {
    const row: Planned = { rowNo, name: values.name ?? '' }
    const faults = validateDirectoryRow({ ...values, name: row.name })
    // A row without a name ends here even if its code is known.
    if (faults.length > 0) return { ...row, kind: 'error', faults }
    // All rows with the same key are refused, the first included, since nothing tells which of
    // them is right.
    if (times.get(key) !== 1) return { ...row, kind: 'duplicate', faults: ['duplicate_in_file'] }
    if (matches.length > 1) return { ...row, kind: 'duplicate', faults: ['ambiguous_name'] }
    // Another row can mean the same person, and with more right.
    if (byNameAlone && meant.get(means) !== 1) return { ...row, kind: 'duplicate', faults: ['duplicate_in_file'] }
    const employee = matches.at(0)
    if (employee && normalizeText(employee.name) !== normalizeText(row.name)) row.registered = employee.name

    // The department in the register outweighs the one in the sheet. The second half of the test
    // stops a row from moving somebody of the scope's department into another one.
    const department = employee?.department?.trim() || values.department
    if (
      !scope.all &&
      (department !== scope.department || (values.department && values.department !== scope.department))
    ) {
      return { ...row, kind: 'error', faults: ['out_of_scope'] }
    }

    const patch = directoryPatch(values)
    if (!employee) {
      // Stored as the sheet writes it; the normalized form serves for matching alone.
      const employee_code = values.employee_id
      return { ...row, kind: 'new', create: { ...patch, name: row.name, ...(employee_code && { employee_code }) } }
    }
    // Compared exactly, unlike names and codes: a phone that is merely spaced differently counts
    // as a change. Just the columns that differ go into the patch.
    const changes = columnsOf(patch)
      .map(([field, to]) => ({ field, from: currentValue(employee, field), to }))
      .filter(({ from, to }) => from !== to)
    if (changes.length === 0) return { ...row, kind: 'unchanged' }
    return {
      ...row,
      kind: 'updated',
      id: employee.id,
      changes,
      patch: Object.fromEntries(changes.map(({ field, to }) => [field, to])),
    }
  })
}
