import type { Customer } from '../backend/schema'
import { phoneDigits } from '../reference/phoneNumbers'
import { num, textOf } from '../text/numbers'
import { plain } from '../text/textSearch'

/** A name as it is searched: without doubled blanks, whatever its letters' case. */
const normalizePartyName = (name: unknown): string => plain(textOf(name).replace(/\s{2,}/g, ' ')).trim()

export interface Sought extends Partial<Pick<Customer, 'code' | 'phone' | 'tax_number'>> {
  name: string
  /** Suppliers have none. */
  company_name?: string | null
  /** More words by which somebody is known. */
  also?: string
}

/** Each customer's texts, prepared once for all keystrokes of a search. */
const prepared = new WeakMap<readonly Sought[], string[]>()

function textsOf(customers: readonly Sought[]): string[] {
  let texts = prepared.get(customers)
  if (!texts) {
    const fields = customers.map(({ name, company_name, code, phone, tax_number, also }) =>
      [name, company_name, code, phone, phone && phoneDigits(phone), tax_number, also].map(textOf).join('\u0001'),
    )
    // One long text is prepared many times faster than fifty thousand short ones.
    texts = normalizePartyName(fields.join('\0')).split('\0')
    prepared.set(customers, texts)
  }
  return texts
}

/** Makes ready for the first key while the page is idle. */
export const prepareSearch = (customers: readonly Sought[]) =>
  // Not every browser tells when it is idle.
  globalThis.requestIdleCallback?.(() => textsOf(customers))

/** What to look for when a number is sought: people write the same phone in many ways. */
function numberIn(sought: string): string {
  const number = sought.replace(/[\s()-]/g, '')
  if (!/^\+?\d+$/.test(number)) return sought
  return /^(\+|00966|0[1-9])/.test(number) ? phoneDigits(number) : number
}

/** The customers whose name, company, code, phone or VAT number holds the text; all without one. */
export function searchCustomers<Row extends Sought>(customers: readonly Row[], query: string): readonly Row[] {
  const sought = normalizePartyName(query)
  if (!sought) return customers
  const number = numberIn(sought)
  const texts = textsOf(customers)
  return customers.filter((_, place) => texts[place].includes(sought) || texts[place].includes(number))
}

interface Balance extends Pick<Customer, 'name' | 'company_name' | 'code' | 'phone'> {
  side: 'debit' | 'credit' | 'zero'
  closing: number
  /** How many movements the period has. */
  moves: number
}

interface BalanceFilter {
  side?: Balance['side'] | 'all'
  q?: string
  /** Leaves out who has neither a balance nor a movement. */
  hideEmpty?: boolean
  /** The smallest balance, on either side. */
  minAbs?: number | string
}

export function filterCustomerBalances<Row extends Balance>(
  rows: readonly Row[],
  { side = 'all', q = '', hideEmpty = true, minAbs = 0 }: BalanceFilter = {},
): Row[] {
  return searchCustomers(rows, q).filter(
    row =>
      (side === 'all' || side === row.side) &&
      (!hideEmpty || row.side !== 'zero' || row.moves > 0) &&
      Math.abs(num(row.closing)) >= num(minAbs),
  )
}
