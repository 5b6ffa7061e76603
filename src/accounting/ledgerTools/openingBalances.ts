import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'

/** What stands beside an account, as it was typed. */
export interface OpeningEntry {
  debit: string
  credit: string
}

export interface OpeningLine {
  account: string
  debit: number
  credit: number
}

/** The lines of the opening entry, one for each account with an amount on one side. */
export function openingLinesFromMap(entries: Record<string, OpeningEntry>): OpeningLine[] {
  return Object.entries(entries)
    .map(([account, { debit, credit }]) => ({
      account,
      debit: Math.max(toHalalas(debit), 0),
      credit: Math.max(toHalalas(credit), 0),
    }))
    .filter(({ debit, credit }) => debit > 0 !== credit > 0)
    .map(({ account, debit, credit }) => ({ account, debit: fromHalalas(debit), credit: fromHalalas(credit) }))
    .sort((a, b) => (a.account < b.account ? -1 : 1))
}

/** What a quarter's VAT settlement is known by. */
export const vatQuarterRef = (year: number | string, quarter: number | string): string =>
  `${Number(year)}-Q${Number(quarter)}`
