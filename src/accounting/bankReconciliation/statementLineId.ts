import type { BankStatementLine } from './matchStatement'

const contentOf = ({ date, amount, reference, description }: BankStatementLine) =>
  [date, amount.toFixed(2), reference, description].join(' ')

/**
 * The id under which a missing line is booked. It is the same for everybody who reads the statement, so that two of them
 * don't book its money twice. Equal lines of a file are counted.
 */
export function statementLineId(company: string, lines: readonly BankStatementLine[], line: BankStatementLine): string {
  const content = contentOf(line)
  const place = lines.slice(0, lines.indexOf(line)).filter(other => contentOf(other) === content).length + 1
  // A slash would make it a payment of some document.
  return `bank ${company} ${place} ${content}`.replaceAll('/', '-').slice(0, 400)
}
