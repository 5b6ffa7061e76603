import { fromHalalas, toHalalas } from '../tax/invoiceMaths'
import { textOf } from '../text/numbers'

/** "je-", the time, and six random characters that tell apart what is made in the same millisecond. */
export function newJournalEntryId(): string {
  const random = Math.floor(Math.random() * 36 ** 6)
  return `je-${Date.now().toString(36)}-${random.toString(36).padStart(6, '0')}`
}

interface JournalAmounts {
  debit?: number | string | null
  credit?: number | string | null
}

export function journalLineTotals(lines: readonly JournalAmounts[]): { debit: number; credit: number } {
  const sum = (side: keyof JournalAmounts) => fromHalalas(lines.reduce((all, line) => all + toHalalas(line[side]), 0))
  return { debit: sum('debit'), credit: sum('credit') }
}

export type JournalFault = 'negative' | 'both_sides' | 'empty_line' | 'bad_account' | 'min_two_lines' | 'unbalanced'

/** What keeps an entry from being posted, and how far its sides are apart. */
export function validateJournalLines(lines: readonly (JournalAmounts & { account?: string | number | null })[]) {
  const errors = new Set<JournalFault>()
  let [debits, credits, counted] = [0, 0, 0]
  for (const line of lines) {
    const [debit, credit] = [toHalalas(line.debit), toHalalas(line.credit)]
    if (debit < 0 || credit < 0) errors.add('negative')
    if (debit > 0 && credit > 0) errors.add('both_sides')
    if (debit === 0 && credit === 0) {
      errors.add('empty_line')
      continue
    }
    if (!/^\d{4}$/.test(textOf(line.account))) errors.add('bad_account')
    debits += debit
    credits += credit
    counted++
  }
  if (counted < 2) errors.add('min_two_lines')
  if (debits !== credits) errors.add('unbalanced')
  return {
    ok: errors.size === 0,
    errors: [...errors],
    debit: fromHalalas(debits),
    credit: fromHalalas(credits),
    diff: fromHalalas(debits - credits),
  }
}

/** What was posted to an account, as the database sums it. */
export interface AccountSums {
  account: string
  debit: number
  credit: number
}

/** The trial balance: what is left of each account, and whether both sides come to the same. */
export function journalAccountBalances(sums: readonly AccountSums[]) {
  const rows = sums.map(({ account, debit, credit }) => {
    const balance = toHalalas(debit) - toHalalas(credit)
    const side = balance > 0 ? 'dr' : balance < 0 ? 'cr' : null
    return { account, debit, credit, balance: fromHalalas(Math.abs(balance)), side }
  })
  const { debit, credit } = journalLineTotals(sums)
  return { rows, totalDebit: debit, totalCredit: credit, balanced: debit === credit }
}
