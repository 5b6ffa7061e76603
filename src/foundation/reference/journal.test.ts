/*
 * Checks the sums, ids, entry validation and trial balance of the journal. Amounts are added as
 * whole halalas, so the cases use values such as 0.1 and 0.2, whose floating point sum isn't
 * exactly 0.3.
 */
import { expect, test } from 'vitest'
import { journalAccountBalances, journalLineTotals, newJournalEntryId, validateJournalLines } from './journal'

test('journal sums are exact', () => {
  expect(journalLineTotals([{ debit: 0.1 }, { debit: '0.2', credit: 'x' }])).toEqual({ debit: 0.3, credit: 0 })
  // Many of these ids share a millisecond, so their random part has to tell them apart.
  const ids = Array.from({ length: 50 }, newJournalEntryId)
  expect(ids[0]).toMatch(/^je-[0-9a-z]+-[0-9a-z]{6}$/)
  expect(new Set(ids).size).toBe(50)
})

/**
 * The casts let a case pass numbers, or anything else a form could hold, where the type asks for
 * text.
 */
const dr = (account: unknown, debit: unknown) => ({ account: account as string, debit: debit as string, credit: '' })
const cr = (account: unknown, credit: unknown) => ({ account: account as string, debit: '', credit: credit as string })

test.each([
  ['an account given as a number', [dr(1000, 100), cr('4000', '100')], [], 0],
  ['three lines on two sides', [dr('1000', 100), cr('4000', 60), cr('4000', 40)], [], 0],
  ['sums that floating point would miss', [dr('1000', 0.1), dr('1000', 0.2), cr('4000', 0.3)], [], 0],
  ['a halala', [dr('1000', 0.005), cr('4000', 0.01)], [], 0],
  ['less than a halala', [dr('1000', 0.004), dr('1000', 1), cr('4000', 1)], ['empty_line'], 0],
  ['one line', [dr('1000', 50), dr('1000', '')], ['empty_line', 'min_two_lines', 'unbalanced'], 50],
  [
    'both sides of a line',
    [{ account: '1000', debit: 10, credit: 10 }, cr('4000', 1)],
    ['both_sides', 'unbalanced'],
    -1,
  ],
  ['codes of another length', [dr('100', 5), cr('10000', 5)], ['bad_account'], 0],
  ['an amount below zero', [dr('1000', -5), cr('4000', -5)], ['negative'], 0],
  ['nothing', [], ['min_two_lines'], 0],
])('an entry with %s', (_, lines, errors, diff) => {
  expect(validateJournalLines(lines)).toMatchObject({ ok: errors.length === 0, errors, diff })
})

test('the trial balance tells what is left of each account, and on which side', () => {
  const sums = [
    { account: '1000', debit: 100.1, credit: 100.1 },
    { account: '1100', debit: 0.3, credit: 0.1 },
    { account: '4000', debit: 0, credit: 0.2 },
  ]
  const { rows, ...totals } = journalAccountBalances(sums)
  expect(rows.map(({ balance, side }) => [balance, side])).toEqual([
    [0, null],
    [0.2, 'dr'],
    [0.2, 'cr'],
  ])
  expect(totals).toEqual({ totalDebit: 100.4, totalCredit: 100.4, balanced: true })
  // Account 1100 alone has 0.3 against 0.1, so the sides differ.
  expect(journalAccountBalances(sums.slice(1, 2)).balanced).toBe(false)
})
