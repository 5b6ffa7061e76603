import type { BankAccount } from '../../foundation/backend/schema'
import { oldestFirst } from '../../foundation/text/order'
import type { BankStatementLine } from './matchStatement'
import type { PaidLine } from './openMoney'

/**
 * Whose lines a statement has. Two accounts of one bank can have the same fee on the same day. The first account goes by the
 * company's name alone, as before any was registered, or its lines would be booked again.
 */
export function statementOwner(
  company: string,
  accounts: readonly Pick<BankAccount, 'id' | 'created_at' | 'bank_name'>[],
  name: string | undefined,
): string {
  const [, ...later] = accounts.toSorted((a, b) => oldestFirst(a.created_at, b.created_at))
  return [company, later.find(({ bank_name }) => bank_name === name)?.id].filter(Boolean).join(' ')
}

// A slash would make it a payment of some document.
const withoutSlash = (text: string) => text.replaceAll('/', '-')

/** Whether a line is one of an earlier statement, which comes with its name. */
export const isEarlier = (line: BankStatementLine): line is PaidLine => 'id' in line

/**
 * What the lines of a statement are called. It is the same for everybody who reads it, and when it is read again, so that
 * no line is booked twice. Equal lines are counted.
 */
export function statementLineIds(owner: string, lines: readonly BankStatementLine[]): string[] {
  const seen = new Map<string, number>()
  return lines.map(line => {
    if (isEarlier(line)) return line.id
    const { date, amount, reference, description } = line
    const content = withoutSlash([date, amount.toFixed(2), reference, description].join(' ')).slice(0, 350)
    const place = (seen.get(content) ?? 0) + 1
    seen.set(content, place)
    return `bank ${owner} ${place} ${content}`
  })
}

/** Whether the line that is called so has this reference, or has none. It stands behind the amount, as its place and day do not. */
export function hasReference(id: string, reference: string): boolean {
  const told = id.slice(id.search(/\.\d\d /) + 3)
  return reference ? told.includes(` ${withoutSlash(reference)} `) : told.startsWith('  ')
}
