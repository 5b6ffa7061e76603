import type { BankStatementLine } from './matchStatement'

/**
 * What the lines of a statement are called. It is the same for everybody who reads it, and when it is read again, so that
 * no line is booked twice. Equal lines are counted.
 */
export function statementLineIds(company: string, lines: readonly BankStatementLine[]): string[] {
  const seen = new Map<string, number>()
  return lines.map(({ date, amount, reference, description }) => {
    // A slash would make it a payment of some document.
    const content = [date, amount.toFixed(2), reference, description].join(' ').replaceAll('/', '-').slice(0, 350)
    const place = (seen.get(content) ?? 0) + 1
    seen.set(content, place)
    return `bank ${company} ${place} ${content}`
  })
}
