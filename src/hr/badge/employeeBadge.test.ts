/*
 * Checks how names are fitted to the card and which of an employee's cards counts as valid. Widths
 * are estimated from the number of characters, so the expected sizes follow from arithmetic alone.
 */
import { expect, test } from 'vitest'
import type { EmployeeBadge } from '../../foundation/backend/schema'
import { badgeState, newBadgeSecret } from './badgeSecret'
import { companyLines, fittedSize, nameLines } from './employeeBadge'

// The blanks of the 24-character name stand at 11 and 13, each 1 away from its middle at 12, and
// the earlier one is kept.
test.each([
  ['a short name', 'شركة النور', ['شركة النور']],
  ['22 characters still fit', 'Al Noor Trading Co Ltd', ['Al Noor Trading Co Ltd']],
  ['a longer one is divided near its middle', 'Al Noor Trading Company', ['Al Noor Trading', 'Company']],
  ['of two blanks as near the first', 'abcdefghijk l mnopqrstuv', ['abcdefghijk', 'l mnopqrstuv']],
  ['one without a blank stays whole', 'AlNoorTradingCompanyLimited', ['AlNoorTradingCompanyLimited']],
  ['no name', ' ', ['—']],
])('a company on its card: %s', (_, name, lines) => {
  expect(companyLines(name)).toEqual(lines)
})

// 21 capitals at size 38 are taken to be 21 × 0.72 × 38 = 574.56 wide, so a width of 470 leaves
// size 31.
test.each([
  ['has room', 'Sara', 38],
  ['is made smaller', 'Abdulrahman Al-Mutairi', Math.floor((38 * 470) / (22 * 38 * 0.56))],
  ['in capitals needs more room', 'MOHAMMED ABDUL RAHMAN', Math.floor((38 * 470) / (21 * 38 * 0.72))],
  ['but not below what can be read', 'x'.repeat(80), 22],
])('a name %s', (_, name, size) => {
  expect(fittedSize(name, 38, 470, 22)).toBe(size)
})

test.each([
  ['Abdulrahman Abdulaziz Al-Mutairi', 1],
  ['Abdulrahman Abdulaziz Mohammed Al-Qahtani Al-Ghamdi', 2],
  ['MOHAMMED ABDUL RAHMAN SHAIKH KAREEM', 2],
])('the card holds all of %s', (name, lines) => {
  expect(nameLines(name)).toHaveLength(lines)
  // With a minimum of 0 the size isn't held up at 22, so a line too long for the card fails here.
  for (const text of nameLines(name)) expect(fittedSize(text, 28, 470, 0)).toBeGreaterThanOrEqual(22)
})

test('the newest card that wasn’t revoked is valid', () => {
  const badge = (employee_id: string, version: number, revoked_at: string | null) =>
    ({ employee_id, version, revoked_at, issued_at: `2026-01-0${version}` }) as EmployeeBadge
  // badgeState takes the first card that isn't revoked and doesn't sort, so the newest must come
  // first.
  const badges = [badge('b', 3, null), badge('a', 2, null), badge('a', 1, '2026-01-02')]
  expect(badgeState(badges, 'a')).toEqual({ active: { version: 2, issuedAt: '2026-01-02' }, issuedCount: 2 })
  expect(badgeState(badges, 'c')).toEqual({ active: null, issuedCount: 0 })
})

test('a secret is one that the server takes', () => {
  for (let times = 0; times < 50; times++) expect(newBadgeSecret()).toMatch(/^[A-HJ-NP-Z2-9]{24}$/)
})
