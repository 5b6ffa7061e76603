import { fromHalalas, toHalalas } from '../tax/invoiceMaths'

/** "je-", the time, and six random characters that tell apart what is made in the same millisecond. */
export function newJournalEntryId(): string {
  const random = Math.floor(Math.random() * 36 ** 6)
  return `je-${Date.now().toString(36)}-${random.toString(36).padStart(6, '0')}`
}

/** The entries that another entry took back. */
export const reversedEntryIds = (entries: readonly { reversal_of?: string | null }[]): Set<string> =>
  new Set(entries.flatMap(entry => entry.reversal_of || []))

interface JournalAmounts {
  debit?: number | string | null
  credit?: number | string | null
}

export function journalLineTotals(lines: readonly JournalAmounts[]): { debit: number; credit: number } {
  const sum = (side: keyof JournalAmounts) => fromHalalas(lines.reduce((all, line) => all + toHalalas(line[side]), 0))
  return { debit: sum('debit'), credit: sum('credit') }
}
