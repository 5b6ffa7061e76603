import { type AccountSums, journalAccountBalances } from '../../foundation/reference/journal'
import { roundCents } from '../../foundation/text/numbers'
import type { DerivedSums } from './jsonColumns'

export interface TrialBalanceAccount {
  code: string
  /** By which its shown name is found: the key of a text, or the code of a journal's account. */
  name: string
  debit: number
  credit: number
}

const sumOf = (accounts: readonly TrialBalanceAccount[], side: 'debit' | 'credit') =>
  roundCents(accounts.reduce((sum, account) => sum + account[side], 0))

/** An account on the side on which its balance stands. */
const standing = (code: string, name: string, balance: number): TrialBalanceAccount => ({
  code,
  name,
  debit: Math.max(0, balance),
  credit: Math.max(0, -balance),
})
const debited = (code: string, name: string, debit: number): TrialBalanceAccount => ({ code, name, debit, credit: 0 })

export type DerivedTrialBalance = ReturnType<typeof computeTrialBalance>

/** A trial balance without a journal. Its accounts are its own; the last one takes what the others leave open. */
export function computeTrialBalance(sums: DerivedSums) {
  const netVat = roundCents(sums.outputVat - sums.inputVat)
  const accounts = [
    standing('1010', 'acc_cash', sums.cashBalance),
    standing('1020', 'acc_bank', sums.bankBalance),
    debited('1030', 'acc_ar', sums.accountsReceivable),
    debited('1040', 'acc_inventory', sums.inventoryValue),
    ...(sums.staffAdvances ? [standing('1060', 'acc_1060', sums.staffAdvances)] : []),
    standing('2010', 'acc_vat', -netVat),
    { code: '4010', name: 'acc_sales', debit: 0, credit: Math.max(0, sums.netSalesRevenue) },
    debited('5010', 'acc_cogs', sums.purchasesSubtotal),
    debited('5020', 'acc_opex', sums.expensesTotal),
    debited('5030', 'acc_payroll', sums.payrollTotal),
  ]
  accounts.push(standing('3010', 'acc_equity', roundCents(sumOf(accounts, 'credit') - sumOf(accounts, 'debit'))))
  const costs = sums.purchasesSubtotal + sums.expensesTotal + sums.payrollTotal
  return {
    ...sums,
    netVat,
    accounts,
    totalDebit: sumOf(accounts, 'debit'),
    totalCredit: sumOf(accounts, 'credit'),
    netProfit: roundCents(sums.netSalesRevenue - costs),
  }
}

/** The balance of each account of the journal, on its side. */
export function journalTrialBalance(sums: readonly AccountSums[]) {
  const accounts = journalAccountBalances(sums).rows.map(({ account, balance, side }) =>
    standing(account, account, side === 'cr' ? -balance : balance),
  )
  return { accounts, totalDebit: sumOf(accounts, 'debit'), totalCredit: sumOf(accounts, 'credit') }
}
