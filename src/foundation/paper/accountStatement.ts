import type { ReportColumn } from '../lists/table/columns'
import type { ReportSection } from './reportSpec'

/** Something that changed what a party owes or is owed, or the payment that took it back on the spot. */
export interface AccountLine<Kind extends string = string> {
  date: string
  kind: Kind
  /** The number of its document. */
  ref: string
  /** How it was paid, or what else a document of its kind tells. */
  desc: string
  note: string | null
  debit: number
  credit: number
  /** Paid on the spot, or that payment: together they change nothing. */
  at_once: boolean
  balance: number
}

/** The account of a supplier or a customer over a period, as the server sums it up. */
export interface AccountStatement<Kind extends string = string, Total extends string = never> {
  /** What was owed before the period, and is by its end. Below 0 the other side owes it. */
  opening: number
  closing: number
  rows: AccountLine<Kind>[]
  totals: Record<'debit' | 'credit' | Total, number>
}

interface AccountTexts<Kind extends string> {
  label: (
    part: 'date' | 'ref' | 'kind' | 'details' | 'debit' | 'credit' | 'balance' | 'opening' | 'closing' | 'empty',
  ) => string
  kind: (kind: Kind) => string
  details: (line: AccountLine<Kind>) => string
}

/** The lines of an account, between the balance before and the balance behind them. */
export function accountSection<Kind extends string>(
  { opening, closing, rows }: Pick<AccountStatement<Kind>, 'opening' | 'closing' | 'rows'>,
  { label, kind, details }: AccountTexts<Kind>,
) {
  const columns: ReportColumn<AccountLine<Kind>>[] = [
    { key: 'date', label: label('date'), type: 'date', ltr: true, card: 'plain' },
    { key: 'ref', label: label('ref'), strong: true, ltr: true },
    { key: 'kind', label: label('kind'), text: line => kind(line.kind), card: 'plain' },
    { key: 'details', label: label('details'), text: details, card: 'none' },
    { key: 'debit', label: label('debit'), type: 'money', total: 'sum', value: line => line.debit || null },
    { key: 'credit', label: label('credit'), type: 'money', total: 'sum', value: line => line.credit || null },
    { key: 'balance', label: label('balance'), type: 'money', strong: true },
  ]
  return {
    columns,
    rows,
    index: true,
    empty: label('empty'),
    opening: { label: label('opening'), values: { balance: opening } },
    closing: { label: label('closing'), values: { balance: closing } },
  } satisfies ReportSection<AccountLine<Kind>>
}
