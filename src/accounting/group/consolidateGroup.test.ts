import { expect, test } from 'vitest'
import { consolidateGroup, type GroupAccountTotal, validateElimination } from './consolidateGroup'

const MEMBER = { id: 'm', display_name: 'Member', status: 'accepted' as const }
const OWED = { id: 'e', label: 'Owed', member_a: 'self', account_a: '1100', member_b: 'm', account_b: '2000' }

/** Entries of a company, each an account and its balance, debits above 0. */
const books = (member_id: string, balances: Record<string, number>): GroupAccountTotal[] =>
  Object.entries(balances).map(([account, balance]) => ({
    ...{ member_id, member_label: member_id === 'self' ? 'Holding' : 'Member', account },
    ...{ debit: Math.max(balance, 0), credit: Math.max(-balance, 0) },
  }))
const consolidate = (rows: GroupAccountTotal[], eliminations = [OWED], members: object[] = [MEMBER]) =>
  consolidateGroup(rows, { members: members as (typeof MEMBER)[], eliminations })

test('what companies owe and sell each other is left out', () => {
  const sold = { ...OWED, id: 's', label: 'Sold', account_a: '4000', account_b: '5000' }
  const report = consolidate(
    [
      ...books('self', { 1100: 5000, 4000: -6000, 1000: 1000 }),
      ...books('m', { 2000: -5000, 5000: 5000.1, 1000: 0.2, 3000: -0.3 }),
    ],
    [OWED, { ...sold, member_a: 'self', member_b: 'm' }],
  )
  expect(
    report.lines.map(({ account, total, elimination, consolidated }) => [account, total, elimination, consolidated]),
  ).toEqual([
    ['1000', 1000.2, 0, 1000.2],
    ['1100', 5000, -5000, 0],
    ['2000', -5000, 5000, 0],
    ['3000', -0.3, 0, -0.3],
    ['4000', -6000, 5000.1, -999.9],
    ['5000', 5000.1, -5000.1, 0],
  ])
  expect(report.incomeStatement).toEqual({ revenue: 999.9, expense: 0, profit: 999.9 })
  expect(report.balanceSheet).toEqual({ assets: 1000.2, liabilities: 0, equity: 0.3, profit: 999.9, balanced: true })
  expect(report.members).toEqual([
    { id: 'self', label: 'Holding', revenue: 6000, expense: 0, profit: 6000, assets: 6000, liabilities: 0, equity: 0 },
    {
      ...{ id: 'm', label: 'Member', revenue: 0, expense: 5000.1, profit: -5000.1 },
      ...{ assets: 0.2, liabilities: 5000, equity: 0.3 },
    },
  ])
  expect(report.warnings).toEqual([
    { type: 'elimination_mismatch', id: 's', label: 'Sold', a: 6000, b: 5000.1, diff: 999.9 },
  ])
})

test.each([
  ['one side booked less', { 2000: -4000, 1000: 4000 }, { a: 5000, b: 4000, diff: 1000 }, 1000],
  ['one side is the wrong way round', { 2000: 10, 1000: -10 }, { a: 5000, b: -10, diff: 5010 }, 5000],
  ['the other company shares nothing', {}, { a: 5000, b: 0, diff: 5000 }, 5000],
])('only what both companies say is left out: %s', (_, member, mismatch, left) => {
  const { warnings, lines, balanceSheet } = consolidate([
    ...books('self', { 1100: 5000, 3000: -5000 }),
    ...books('m', member),
  ])
  expect(warnings).toEqual([{ type: 'elimination_mismatch', id: 'e', label: 'Owed', ...mismatch }])
  expect(lines.find(line => line.account === '1100')?.consolidated).toBe(left)
  expect(balanceSheet.balanced).toBe(true)
})

test.each<[string, object[], string, Record<string, number>, string[]]>([
  ['one balance faces two', [{}, { id: 'f', member_b: 'n' }], '', { 1100: 1000, 2000: 0 }, []],
  ['others stand there too', [{ amount: 1500 }], '2026-03-31', { 1100: 4500, 2000: -3500 }, []],
  [
    'the amount is of the last quarter',
    [{ amount: 1500 }],
    '2026-06-30',
    { 1100: 4500, 2000: -3500 },
    ['older_amount'],
  ],
])('no more is left out than stands between two companies: %s', (_, eliminations, to, left, told) => {
  const report = consolidateGroup(
    [
      ...books('self', { 1100: 6000, 3000: -6000 }),
      ...books('m', { 2000: -3000, 1000: 3000 }),
      ...books('n', { 2000: -2000, 1000: 2000 }),
    ],
    {
      members: [MEMBER, { ...MEMBER, id: 'n' }],
      eliminations: eliminations.map(change => ({ ...OWED, created_at: '2026-04-05T09:00:00Z', ...change })),
      to,
    },
  )
  const { 1100: receivable, 2000: payable } = Object.fromEntries(
    report.lines.map(({ account, consolidated }) => [account, consolidated]),
  )
  expect({ 1100: receivable, 2000: payable }).toEqual(left)
  expect(report.warnings.map(({ type }) => type).filter(type => type !== 'elimination_mismatch')).toEqual(told)
})

test('what is wrong with the books is told beside the figures, in order', () => {
  const { warnings, members, lines } = consolidate(
    [...books('self', { 1000: 10, 9100: -10 }), ...books('m', { 1000: 5 }), ...books('m', { 1000: 2 })],
    [{ ...OWED, member_b: 'gone' }],
    [
      MEMBER,
      { id: 'idle', display_name: 'Idle', status: 'accepted' },
      { id: 'p', display_name: 'P', status: 'invited' },
    ],
  )
  expect(warnings).toEqual([
    { type: 'bad_elimination', id: 'e', label: 'Owed' },
    { type: 'company_unbalanced', id: 'self', label: 'Holding', diff: 10 },
    { type: 'company_unbalanced', id: 'm', label: 'Member', diff: 7 },
    { type: 'pending', id: 'p', label: 'P' },
    { type: 'other_accounts', accounts: ['9100'] },
  ])
  expect(members.map(({ label }) => label)).toEqual(['Holding', 'Member', 'Idle'])
  expect(lines[0]).toMatchObject({ per: { self: 10, m: 7, idle: 0 }, total: 17 })
})

test.each([
  [{}, []],
  [{ label: ' ', member_b: '', account_a: '110' }, ['label', 'members', 'accounts']],
  [{ member_b: 'self' }, ['members']],
  [{ account_b: '1200' }, ['same_side']],
  [{ account_b: '1590' }, []],
])('an elimination with %j', (change, errors) => {
  expect(validateElimination({ ...OWED, ...change }, [MEMBER])).toEqual(errors)
})
