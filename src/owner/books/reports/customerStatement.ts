import { roundCents } from '../../../foundation/charts/series'
import type { CustomerDocument } from './jsonColumns'

interface StatementLine {
  kind: CustomerDocument['kind'] | 'payment'
  date: string
  ref: string
  debit?: number
  credit?: number
  balance: number
}

/** What a customer was charged, credited and paid. An invoice is paid as a whole, right behind its own line. */
export function customerStatement(documents: readonly CustomerDocument[]) {
  const lines: StatementLine[] = []
  let balance = 0
  const add = (line: Omit<StatementLine, 'balance'>) => {
    balance = roundCents(balance + (line.debit ?? 0) - (line.credit ?? 0))
    lines.push({ ...line, balance })
  }
  for (const { kind, status, number, issue_date, total, paid_at, payment_ref } of documents) {
    add({ kind, date: issue_date, ref: number, [kind === 'invoice' ? 'debit' : 'credit']: total })
    if (status === 'paid') add({ kind: 'payment', date: paid_at ?? issue_date, ref: payment_ref ?? '', credit: total })
  }
  return { lines, balance }
}
