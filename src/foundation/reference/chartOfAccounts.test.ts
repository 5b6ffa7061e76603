/*
 * Checks the merged chart of accounts, the errors of a company's own account, and what a code
 * alone tells. The helper builds an expense account whose id equals its code, and each case
 * overrides only what it is about.
 */
import { expect, test } from 'vitest'
import { accountKind, accountNormalSide, chartOfAccounts, validateCustomAccount } from './chartOfAccounts'

const account = (code: string, more: object = {}) => ({ id: code, code, name_ar: 'حساب', kind: 'expense', ...more })

test('the chart is the fixed accounts, then the active ones of the company', () => {
  const { codes, sides, names } = chartOfAccounts([
    account('6200', { kind: 'revenue' }),
    account('6300', { active: false }),
    account('61A0'),
    account('6100', { kind: 'revenue', normal_side: 'dr' }),
  ])
  // Seventeen fixed accounts plus 6100 and 6200: 6300 is inactive, and 61A0 isn't four digits.
  expect(codes).toHaveLength(19)
  expect(codes.slice(0, 2)).toEqual(['1000', '1010'])
  expect(codes.slice(-3)).toEqual(['5300', '6100', '6200'])
  // 6100 is revenue, yet its stored side dr wins over the kind's cr; 6200 stores no side and takes
  // cr from its kind.
  expect([sides[1590], sides[5300], sides[6100], sides[6200]]).toEqual(['cr', 'dr', 'dr', 'cr'])
  expect(names[6200]).toMatchObject({ id: '6200' })
})

test.each([
  [{ code: ' 1010 ' }, ['builtin']],
  [{ code: '610' }, ['code']],
  [{ id: 'new', code: '6100' }, ['duplicate']],
  [{ code: '6100' }, []],
  [{ code: '6500', name_ar: ' ' }, ['name']],
  [{ code: '6500', kind: 'toString' }, ['kind']],
])('an account of the company with %j has the errors %j', (given, errors) => {
  // The existing account has the id 6100, so only the case with another id is a duplicate.
  expect(validateCustomAccount({ ...account('6100'), ...given }, [account('6100')])).toEqual(errors)
})

test.each([
  ['1500', 'asset', 'dr'],
  ['1590', 'asset', 'cr'],
  ['2500', 'liability', 'cr'],
  ['0100', 'other', 'dr'],
  ['9000', 'other', 'dr'],
])('by its digits, %s is of the kind %s with the side %s', (code, kind, side) => {
  expect([accountKind(code), accountNormalSide(code)]).toEqual([kind, side])
})
