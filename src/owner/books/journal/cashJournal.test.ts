import { expect, test } from 'vitest'
import type { CashMovement } from '../reports/jsonColumns'
import { cashJournal, journalRows, trialBalance } from './cashJournal'

const moved = (source: CashMovement['source'], account: CashMovement['account'], total: number, vat = 0) => ({
  ...{ source, account, total, vat, net: total - vat, date: '2026-03-01', ref: '', description: '' },
})

test.each([
  ['a payment', moved('payment', 'revenue', 115, 15), '1110 +115, 4100 -100, 2210 -15'],
  ['one from before VAT was charged', moved('payment', 'revenue', 115), '1110 +115, 4100 -115'],
  ['what a provider paid back', moved('payment', 'revenue', -115, -15), '4100 +100, 2210 +15, 1110 -115'],
  ['a credit note', moved('credit_note', 'revenue', -115, -15), '4100 +100, 2210 +15, 1110 -115'],
  ['an expense', moved('expense', 'marketing', -230, -30), '5120 +200, 1310 +30, 1110 -230'],
  ['a withdrawal', moved('withdrawal', 'partner', -500), '3100 +500, 1110 -500'],
  ['a contribution', moved('contribution', 'partner', 500), '1110 +500, 3100 -500'],
])('%s stands on both sides', (_, movement, lines) => {
  const [entry] = cashJournal([movement], {}, 'en')
  expect(entry.no).toBe('JV-00001')
  expect(entry.lines.map(line => `${line.account} ${line.debit ? `+${line.debit}` : -line.credit}`).join(', ')).toBe(
    lines,
  )
})

test('accounts with one code are one line of the trial balance, and a cleared code is the usual one', () => {
  const accounts = { cloud: { code: ' 5000 ' }, tools: { code: '5000' }, bank: { code: '  ' } }
  const sums = [moved('expense', 'cloud', -100), moved('expense', 'tools', -50), moved('payment', 'revenue', 400)]
  const { rows, ...totals } = trialBalance(sums, accounts, 'en')
  expect(totals).toEqual({ debit: 550, credit: 550, balanced: true })
  expect(
    rows.map(({ account, name, debit_balance, credit_balance }) => [account, name, debit_balance, credit_balance]),
  ).toEqual([
    ['1110', 'Bank', 250, 0],
    ['4100', 'Subscription revenue', 0, 400],
    ['5000', 'Cloud', 150, 0],
  ])
  expect(journalRows(cashJournal(sums, accounts, 'en'))).toHaveLength(6)
})
