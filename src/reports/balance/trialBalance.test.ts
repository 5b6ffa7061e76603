/*
 * Checks the trial balances and the statements built on them, once from sums of documents and once
 * from journal accounts. The derived cases start from all-zero sums and override a few, then read
 * each account as debit less credit, so credits come out negative. The journal cases feed accounts
 * in directly and compare both sides to the cent.
 */
import { expect, test } from 'vitest'
import { financialStatements, journalStatements } from './financialStatements'
import type { AccountStatement } from './jsonColumns'
import { computeTrialBalance, journalTrialBalance } from './trialBalance'

/**
 * With `staffAdvances` at 0 the account 1060 is left out, which is why the derived cases expect
 * ten accounts and not eleven.
 */
const nothing = {
  ...{ netSalesRevenue: 0, purchasesSubtotal: 0, expensesTotal: 0, payrollTotal: 0, outputVat: 0, inputVat: 0 },
  ...{ cashBalance: 0, bankBalance: 0, accountsReceivable: 0, inventoryValue: 0, staffAdvances: 0 },
}

test.each([
  ['no documents', {}, {}, 0],
  [
    'a good month',
    { netSalesRevenue: 1000.1, outputVat: 150.02, cashBalance: 1150.12, purchasesSubtotal: 0.3, inputVat: 0.05 },
    { 1010: 1150.12, 2010: -149.97, 4010: -1000.1, 5010: 0.3, 3010: -0.35 },
    999.8,
  ],
  // More came back than was sold: revenue has no other side, and profit counts it all the same.
  ['more returned than sold', { netSalesRevenue: -50, cashBalance: -57.5 }, { 1010: -57.5, 3010: 57.5 }, -50],
  ['customers who paid too much', { accountsReceivable: -20 }, { 1030: -20, 3010: 20 }, 0],
  ['VAT to be refunded', { inputVat: 15, bankBalance: -15 }, { 1020: -15, 2010: 15 }, 0],
])('the derived trial balance of %s', (_, sums, balances, netProfit) => {
  const tb = computeTrialBalance({ ...nothing, ...sums })
  // Accounts at zero are dropped, so each case lists just the ones that its sums move.
  const open = tb.accounts.filter(({ debit, credit }) => debit !== 0 || credit !== 0)
  expect(Object.fromEntries(open.map(({ code, debit, credit }) => [code, debit - credit]))).toEqual(balances)
  // Comparing the debit total with the credit total proves that the last account closed the gap,
  // whatever the sums were.
  expect([tb.accounts.length, tb.totalDebit, tb.netProfit]).toEqual([10, tb.totalCredit, netProfit])
})

test('the accounts of a journal stand on the side of their balance', () => {
  const balance = journalTrialBalance([
    { account: '1000', debit: 100.3, credit: 0.1 },
    { account: '1100', debit: 50, credit: 50 },
    { account: '4000', debit: 10, credit: 110.2 },
  ])
  // An account whose sides cancel out, such as 1100 with 50 against 50, stays in the list with
  // zeros.
  expect(balance.accounts.map(({ code, debit, credit }) => [code, debit, credit])).toEqual([
    ['1000', 100.2, 0],
    ['1100', 0, 0],
    ['4000', 0, 100.2],
  ])
  expect([balance.totalDebit, balance.totalCredit]).toEqual([100.2, 100.2])
})

test('the statements of a journal come to the same on both sides, and VAT to come back is no debt', () => {
  const account = (code: string, kind: AccountStatement['kind'], earned: number, balance: number) => ({
    ...{ account: code, kind, earned, balance },
  })
  // Balances are debits above 0, so debts, equity and revenue go in negative. What was earned in
  // the period is separate from the balance: 4000 earned 900 but stands at 500, because the rest
  // was closed earlier.
  const { income, assets, liabilities, netProfit } = journalStatements([
    account('1010', 'asset', 0, 700.1),
    account('1500', 'asset', 0, 500),
    account('1590', 'asset', 0, -50),
    account('2000', 'liability', 0, -300),
    account('2100', 'liability', 30, 20.2),
    account('3000', 'equity', 0, -400.3),
    account('3100', 'equity', 0, -100),
    // The year before was closed.
    account('4000', 'revenue', 900, -500),
    account('5100', 'expense', -50, 30),
    account('5200', 'expense', -300.5, 100),
  ])
  const amounts = (lines: typeof income) => Object.fromEntries(lines.map(({ key, amount }) => [key, amount]))
  // 900 - 300.5 = 599.5 gross, less 50 = 549.5 net. The 30 on the VAT account 2100 is no income
  // and doesn't appear.
  expect(amounts(income)).toEqual({
    ...{ gross_revenue: 900, cogs_row: -300.5, gross_profit: 599.5, 5100: -50, net_profit_row: 549.5 },
  })
  expect(netProfit).toBe(549.5)
  // 2100 has a debit balance, so its 20.2 moves over to the assets: 700.1 + 500 - 50 + 20.2 =
  // 1170.3.
  expect(amounts(assets)).toEqual({ 1010: 700.1, 1500: 500, 1590: -50, vat_refund: 20.2, total_assets: 1170.3 })
  // `open_profit` comes from the balances and not from the period: 500 - 30 - 100 = 370, where the
  // period itself made 549.5.
  expect(amounts(liabilities)).toEqual({
    ...{ 2000: 300, 3000: 400.3, 3100: 100, open_profit: 370, total_liab_equity: 1170.3 },
  })
})

test('what isn’t owed to the authority belongs to the owners', () => {
  const amounts = (sums: object) => {
    const { liabilities } = financialStatements(computeTrialBalance({ ...nothing, bankBalance: 200, ...sums }))
    return liabilities.map(({ amount }) => amount)
  }
  // The lines are VAT owed, the owners' share and the total. 45.5 - 0.2 = 45.3 is owed, which
  // leaves 154.7 of the 200 in the bank.
  expect(amounts({ outputVat: 45.5, inputVat: 0.2 })).toEqual([45.3, 154.7, 200])
  // More input than output VAT shows as a debt of 0, not of -30, and the owners' line equals the
  // total.
  expect(amounts({ inputVat: 30 })).toEqual([0, 200, 200])
})
