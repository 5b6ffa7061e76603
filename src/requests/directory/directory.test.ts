/*
 * Tests the directory from its entries to the plan of an import. The first half builds entries
 * once and searches, sorts and groups them; the second sends small sheets through
 * parseDirectorySheet and planDirectoryImport against a fixed register. Both sets of people are
 * shared by the tests and aren't changed by them, so the order of the tests doesn't matter. Many
 * cases turn on spelling: Arabic letters and digits in several forms have to count as the same.
 */
import { expect, test } from 'vitest'
import type { Employee } from '../../foundation/backend/schema'
import { directoryEntries, directoryTree, filterDirectory, sortDirectory, validateDirectoryRow } from './directory'
import { type DirectoryScope, planDirectoryImport } from './directoryImport'
import { parseDirectorySheet } from './directorySheet'

/**
 * The cast lets a test name just the fields it is about. The name is the id unless the fields give
 * another.
 */
const employee = (id: string, fields: Partial<Employee> = {}) => ({ id, name: id, ...fields }) as Employee

/**
 * Hidden people are included here, so four of the five remain: the blank name is dropped whatever
 * the flag says.
 */
const entries = directoryEntries(
  [
    employee('أحمد الحربي', { department: 'المبيعات', phone: '+966 50-123 4567', extension: '10' }),
    employee('Sara', { department: 'Stores', job_title: 'Keeper', extension: '9' }),
    employee('Left', { active: false }),
    employee('Hidden', { directory_visible: false }),
    employee(' '),
  ],
  true,
)
const names = (found: { name: string }[]) => found.map(({ name }) => name)

test.each([
  ['احمد', ['أحمد الحربي']],
  ['٠١٢٣٤', ['أحمد الحربي']],
  ['0501 234', ['أحمد الحربي']],
  ['KEEPER', ['Sara']],
  ['12', ['أحمد الحربي']],
  ['StoresKeeper', []],
])('colleagues are found by "%s"', (query, found) => {
  // "0501 234" is found through the form of +966 50-123 4567 that begins with 0. "12" is too short
  // for the search by digits and is found in the phone as it is written. "StoresKeeper" would run
  // across two fields, so it finds nobody.
  expect(names(filterDirectory(entries, { query }))).toEqual(found)
})

test('who has left or is hidden is listed to those who keep the directory, and what is empty comes last', () => {
  expect(names(filterDirectory(entries, { status: 'inactive' }))).toEqual(['Left', 'Hidden'])
  // Extension 9 comes before 10, so numbers are compared by value and not by character. The two
  // without an extension stay last in both directions.
  expect(names(sortDirectory(entries, 'extension'))).toEqual(['Sara', 'أحمد الحربي', 'Left', 'Hidden'])
  expect(names(sortDirectory(entries, 'extension', true))).toEqual(['أحمد الحربي', 'Sara', 'Left', 'Hidden'])
  expect(directoryTree(entries).find(({ department }) => department === '—')).toMatchObject({ count: 2 })
})

// A number stands for how many faults there are. The second row has four: an address without a
// full domain, five digits, a space in the extension and an unknown status.
test.each([
  [{ name: ' ' }, ['name_required']],
  [{ name: 'A', email: 'a@b', mobile: '12345', extension: '2 1', status: 'maybe' }, 4],
  [{ name: 'A', email: 'a@b.sa', mobile: '+966 50 123 4567', extension: '#٢١', status: 'غير نشط' }, []],
])('%j has the faults %j', (values, faults) => {
  const found = validateDirectoryRow(values)
  expect(typeof faults === 'number' ? found.length : found).toEqual(faults)
})

/**
 * The two Omars differ in that one has no employee code. The cases about names depend on this.
 */
const register = [
  employee('1', { name: 'أحمد', employee_code: 'EMP-1', department: 'Sales', phone: '0501234567' }),
  employee('2', { name: 'Sara', employee_code: 'EMP-2', department: 'Stores' }),
  employee('3', { name: 'Omar' }),
  employee('4', { name: 'Omar', employee_code: 'EMP-4' }),
]
/**
 * Every sheet gets a title above its headings, so each case also passes through the search for the
 * heading row. An item is cut down to its kind and its first fault, its changed fields or null.
 */
const plan = (rows: string[][], scope?: DirectoryScope) =>
  planDirectoryImport(
    parseDirectorySheet([['Staff of 2026', ''], ['id', 'الاسم', 'Department', 'MOBILE', 'Status'], ...rows]) ?? [],
    register,
    scope,
  ).map(item => [
    item.kind,
    'faults' in item ? item.faults[0] : 'changes' in item ? item.changes.map(({ field }) => field) : null,
  ])

// "EMP-9, Sara" is new because the Sara of the register has EMP-2, while "EMP-9, Omar" lands on
// the Omar who has no code.
test.each<[string, string[], unknown[]]>([
  ['a spelling that counts as the same', ['', 'احمد', '', '0501234567'], ['unchanged', null]],
  ['an empty cell, which clears nothing', ['emp-١', 'X', 'Sales', ''], ['unchanged', null]],
  ['a namesake by a number that nobody has yet', ['EMP-9', 'Sara', 'Stores', '0551234567'], ['new', null]],
  ['by the name who has no number yet', ['EMP-9', 'Omar', '', '0551234567'], ['updated', ['phone']]],
  ['a name that two have', ['', 'Omar'], ['duplicate', 'ambiguous_name']],
  ['the same with his number', ['EMP-4', 'Omar', '', '', 'inactive'], ['updated', ['directory_visible']]],
  ['somebody new', ['', 'New'], ['new', null]],
])('an import knows %s', (_, row, planned) => {
  expect(plan([row])).toEqual([planned])
})

// The names of the first two rows are swapped against their codes, so both show whom the register
// means. The third row means Sara by name, whom EMP-2 already means by code, and gives way; the
// last gives way to EMP-7 in the same manner.
test('a column that was sorted alone shows, and a row without a number yields to one that has it', () => {
  const rows = [
    ['id', 'name', 'mobile'],
    ['EMP-1', 'Sara', '0551234567'],
    ['EMP-2', 'أحمد', '0501234567'],
    ['', 'Sara', '0561234567'],
    ['EMP-7', 'New', ''],
    ['', 'New', ''],
  ]
  const planned = planDirectoryImport(parseDirectorySheet(rows) ?? [], register)
  expect(planned.map(({ kind, registered }) => [kind, registered])).toEqual([
    ['updated', 'أحمد'],
    ['updated', 'Sara'],
    ['duplicate', undefined],
    ['new', undefined],
    ['duplicate', undefined],
  ])
})

// The first two names differ in their last letter, which normalizing makes equal, so they share
// one key.
test('rows that mean the same person twice are all left out, and a department keeps to itself', () => {
  expect(
    plan([
      ['', 'هدى'],
      ['', 'هدي'],
      ['', 'New'],
    ]).map(([kind]) => kind),
  ).toEqual(['duplicate', 'duplicate', 'new'])
  // Sara is refused although her cell says Sales, because the register has her in Stores. "New" is
  // refused for naming no department at all.
  const scope = { all: false, department: 'Sales' }
  expect(
    plan(
      [
        ['EMP-1', 'أحمد', '', '0551234567'],
        ['', 'Sara', 'Sales'],
        ['', 'New'],
        ['', 'Newer', 'Sales'],
      ],
      scope,
    ),
  ).toEqual([
    ['updated', ['phone']],
    ['error', 'out_of_scope'],
    ['error', 'out_of_scope'],
    ['new', null],
  ])
  expect(parseDirectorySheet([['Employee ID'], ['1']])).toBeNull()
})
