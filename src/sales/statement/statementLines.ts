import type { Lang } from '../../foundation/text/language'
import { plain } from '../../foundation/text/textSearch'
import type { StatementKind, StatementLine } from './jsonColumns'
import { filterText, statementText } from './texts'

/** What one chooses together: a document with what was paid or given back for it on the spot. */
export const KIND_CHOICES = {
  invoice: ['invoice', 'paid_at_sale', 'opened'],
  payment: ['payment'],
  return: ['return', 'refund'],
  debit_note: ['debit_note'],
  payment_reversal: ['payment_reversal'],
} as const satisfies Record<string, StatementKind[]>

export type KindChoice = keyof typeof KIND_CHOICES

const PAID: readonly StatementKind[] = ['payment', 'payment_reversal', 'paid_at_sale', 'refund']

/** Cards and transfers reach the bank. */
const isBy = (method: 'cash' | 'bank', { kind, desc }: StatementLine): boolean =>
  PAID.includes(kind) && (desc === 'cash') === (method === 'cash')

/** What a line tells besides its document and its kind. */
export function statementRowText({ kind, desc, note }: StatementLine, lang: Lang): string {
  if (kind === 'invoice') return statementText(lang, desc === 'invoice_credit' ? 'invoice_credit' : 'invoice_cash')
  if (PAID.includes(kind)) return filterText(lang, desc === 'cash' || desc === 'card' ? desc : 'bank')
  return [desc, note].filter(Boolean).join(' — ')
}

export interface StatementFilter {
  /** All of them without a choice. */
  kinds?: readonly KindChoice[]
  /** Leaves only what was paid so. */
  method?: 'cash' | 'bank' | ''
  /** Leaves out what was paid on the spot, and those payments. */
  hideCashPairs?: boolean
  q?: string
}

/** The lines that are shown. Each keeps the balance that it has among all lines. */
export function filterStatementLines(lines: StatementLine[], filter: StatementFilter, lang: Lang): StatementLine[] {
  const { kinds = [], method, hideCashPairs, q = '' } = filter
  const chosen: StatementKind[] = kinds.flatMap(choice => KIND_CHOICES[choice])
  const kept = lines.filter(
    line =>
      (chosen.length === 0 || chosen.includes(line.kind)) &&
      (!method || isBy(method, line)) &&
      !(hideCashPairs && line.at_once),
  )
  const sought = plain(q.trim())
  if (!sought) return kept
  // One long text is prepared many times faster than thousands of short ones.
  const texts = plain(kept.map(line => [line.ref, statementRowText(line, lang), line.date].join('\n')).join('\0'))
  const found = texts.split('\0').map(text => text.includes(sought))
  return kept.filter((_, place) => found[place])
}
