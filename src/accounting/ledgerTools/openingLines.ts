import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { codeOrder } from '../../foundation/text/order'

/** What stands beside an account, as it was typed. */
export interface OpeningEntry {
  debit: string
  credit: string
}

export interface OpeningLine {
  account: string
  debit: number
  credit: number
  /** Whose debt it is. */
  party_id?: string
  party_name?: string
  /** On which account of the bank it stands. */
  terminal?: string
}

/** What somebody owed, or was owed, when the books began. */
export interface OpeningDebt {
  name: string
  /** In the register, where the name was chosen there. */
  id?: string
  amount: string
  /** In the sheet that it was copied from. */
  line?: number
}

/** One of several with the same name. */
export interface Namesake {
  id: string
  code: string | null
  phone: string | null
}

/** The accounts whose balance is made of what others owe, each with the side on which a debt stands. */
export const DEBT_ACCOUNTS = { 1100: 'debit', 2000: 'credit' } as const
export type DebtAccount = keyof typeof DEBT_ACCOUNTS
export const isDebtAccount = (code: string): code is `${DebtAccount}` => code in DEBT_ACCOUNTS

/** A line for each debt. Whoever had paid in advance stands on the other side. */
export function openingDebtLines(account: DebtAccount, debts: readonly OpeningDebt[]): OpeningLine[] {
  return debts.flatMap(({ name, id, amount }) => {
    const owed = toHalalas(amount)
    if (!name.trim() || owed === 0) return []
    const onDebit = (DEBT_ACCOUNTS[account] === 'debit') === owed > 0
    const sum = fromHalalas(Math.abs(owed))
    return {
      account: String(account),
      debit: onDebit ? sum : 0,
      credit: onDebit ? 0 : sum,
      party_name: name.trim(),
      ...(id && { party_id: id }),
    }
  })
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
    .sort((a, b) => codeOrder(a.account, b.account))
}

/** What was entered for these lines. What was in the bank before the company named its accounts there goes to the first. */
export function entriesOf(lines: readonly OpeningLine[], firstBank?: string) {
  const entries: Record<string, OpeningEntry> = {}
  const inBanks: Record<string, OpeningEntry> = {}
  const debts: Record<DebtAccount, OpeningDebt[]> = { 1100: [], 2000: [] }
  for (const { account, debit, credit, party_id, party_name = '', ...place } of lines) {
    const terminal = place.terminal ?? (account === '1010' ? firstBank : undefined)
    const entry = { debit: debit ? String(debit) : '', credit: credit ? String(credit) : '' }
    if (isDebtAccount(account)) {
      const owed = DEBT_ACCOUNTS[account] === 'debit' ? debit - credit : credit - debit
      debts[account].push({ name: party_name, id: party_id, amount: String(owed) })
    } else if (terminal) inBanks[terminal] = entry
    else entries[account] = entry
  }
  return { entries, inBanks, debts }
}

/** What a quarter's VAT settlement is known by. */
export const vatQuarterRef = (year: number | string, quarter: number | string): string =>
  `${Number(year)}-Q${Number(quarter)}`
