import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { nameKey } from '../../foundation/text/names'
import { num, roundCents } from '../../foundation/text/numbers'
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
  /** Whose debt it is, or what for: nobody says whom pay is owed to. */
  party_kind?: 'customer' | 'supplier' | PayDebt
  party_id?: string
  party_name?: string
  /** On which account of the bank it stands. */
  terminal?: string
}

/** What a company can owe for the last month before its books began. */
export const PAY_DEBTS = ['wages', 'insurance'] as const
export type PayDebt = (typeof PAY_DEBTS)[number]
const isPayDebt = (kind?: string): kind is PayDebt => PAY_DEBTS.some(known => known === kind)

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

export function openingPayLines(owed: Record<PayDebt, string>): OpeningLine[] {
  return PAY_DEBTS.flatMap(party_kind => {
    const amount = toHalalas(owed[party_kind])
    return amount > 0 ? { account: '2000', debit: 0, credit: fromHalalas(amount), party_kind } : []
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

/** All that somebody enters of what there was: by account, by account of the bank, by who owed it, and pay. */
export interface OpeningEntries {
  entries: Record<string, OpeningEntry>
  inBanks: Record<string, OpeningEntry>
  debts: Record<DebtAccount, OpeningDebt[]>
  pay: Record<PayDebt, string>
}

/** What was entered for these lines. What was on no account that the company has at its bank joins the first. */
export function entriesOf(lines: readonly OpeningLine[], banks: readonly string[] = []): OpeningEntries {
  const before: OpeningEntries = {
    entries: {},
    inBanks: {},
    debts: { 1100: [], 2000: [] },
    pay: { wages: '', insurance: '' },
  }
  for (const { account, debit, credit, party_kind, party_id, party_name = '', terminal = '' } of lines) {
    if (isPayDebt(party_kind)) {
      before.pay[party_kind] = String(credit)
      continue
    }
    if (isDebtAccount(account)) {
      const owed = DEBT_ACCOUNTS[account] === 'debit' ? debit - credit : credit - debit
      before.debts[account].push({ name: party_name, id: party_id, amount: String(owed) })
      continue
    }
    const bank = account === '1010' && (banks.includes(terminal) ? terminal : banks[0])
    const [known, key] = bank ? [before.inBanks, bank] : [before.entries, account]
    const balance = roundCents(debit - credit + num(known[key]?.debit) - num(known[key]?.credit))
    known[key] = { debit: balance > 0 ? String(balance) : '', credit: balance < 0 ? String(-balance) : '' }
  }
  return before
}

/** What was entered before, as far as nobody has typed it anew. */
export function filledIn(typed: OpeningEntries, before: OpeningEntries): OpeningEntries {
  const amounts = (now: Record<string, OpeningEntry>, then: Record<string, OpeningEntry>) => ({
    ...then,
    ...Object.fromEntries(Object.entries(now).filter(([, { debit, credit }]) => debit || credit)),
  })
  const debtsOf = (account: DebtAccount) => {
    const known = new Set(typed.debts[account].map(({ id, name }) => id || nameKey(name)))
    const others = before.debts[account].filter(({ id = '', name }) => !known.has(id) && !known.has(nameKey(name)))
    return [...typed.debts[account], ...others]
  }
  return {
    entries: amounts(typed.entries, before.entries),
    inBanks: amounts(typed.inBanks, before.inBanks),
    debts: { 1100: debtsOf(1100), 2000: debtsOf(2000) },
    pay: {
      wages: typed.pay.wages || before.pay.wages,
      insurance: typed.pay.insurance || before.pay.insurance,
    },
  }
}

/** What a quarter's VAT settlement is known by. */
export const vatQuarterRef = (year: number | string, quarter: number | string): string =>
  `${Number(year)}-Q${Number(quarter)}`
