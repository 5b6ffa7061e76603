/*
 * Turns a customer's opening balance and signed movements into statement lines with a running
 * balance, and returns the last balance too.
 */
import { roundCents } from '../../../foundation/text/numbers'
import type { CustomerAccount, CustomerMovement } from './jsonColumns'

interface StatementLine {
  kind: CustomerMovement['kind'] | 'opening'
  date: string
  ref: string
  debit?: number
  credit?: number
  balance: number
}

/** What a customer owed before, and what he was charged, credited and paid since. */
export function customerStatement({ opening, movements }: CustomerAccount, from: string) {
  let balance = opening
  const lines: StatementLine[] = opening ? [{ kind: 'opening', date: from, ref: '', balance }] : []
  for (const { kind, date, ref, amount } of movements) {
    balance = roundCents(balance + amount)
    // The sign picks the column: 115.1 becomes a debit of 115.1, -15.05 a credit of 15.05.
    lines.push({ kind, date, ref, [amount > 0 ? 'debit' : 'credit']: Math.abs(amount), balance })
  }
  return { lines, balance }
}
