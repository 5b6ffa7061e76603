import { monthKey, type RankedItem, type SeriesPoint, sumByKey, topWithOther } from '../charts/series'
import { functionalAmountOf } from '../tax/currency'
import { roundCents } from '../text/numbers'
import { oldestFirst } from '../text/order'
import { accountOf, partiesOf } from './partyAccounts'

/** What the charts above a list show of its documents, in riyals. */
export interface ListCharts {
  /** By month. */
  series: SeriesPoint[]
  /** By party. */
  top: RankedItem[]
  /** Documents by payment method. */
  pay: RankedItem[]
}

/** What a list of documents comes to, in riyals. */
export interface ListSummary extends ListCharts {
  count: number
  /** Documents in the list that don't count. */
  cancelled: number
  total: number
  vat: number
  net: number
  avg: number
  creditCount: number
}

/** The same from the server, which can leave out what only charts show. */
export type ServerSummary = Omit<ListSummary, 'net' | 'avg' | keyof ListCharts> & Partial<ListCharts>

export type SummaryKind = 'sales' | 'purchases'

/** What the summary reads of an invoice or a bill, beside its amounts. */
export interface SummarisedDocument {
  status?: string | null
  date?: string | null
  payment_method?: string | null
}

interface ListSummaryInput<Row> {
  rows: readonly Row[]
  /** The field that names the customer or the supplier. */
  partyKey: string
  kind?: SummaryKind
}

/** The net and the average follow from the other figures, whoever computed them. */
export const netAndAverage = ({ total, vat, count }: Pick<ListSummary, 'total' | 'vat' | 'count'>) => ({
  net: roundCents(total - vat),
  avg: count ? roundCents(total / count) : 0,
})

/** Accounts by what they are called, told apart where several have the name. */
function named(accounts: RankedItem[], parties: ReturnType<typeof partiesOf>): RankedItem[] {
  const names = accounts.map(({ name }) => parties.get(name)?.name)
  return accounts.map(({ name: account, value }) => {
    const party = parties.get(account)
    if (!party) return { name: account, value }
    const alike = names.filter(name => name === party.name).length > 1
    return { name: alike ? `${party.name} (${party.code || '—'})` : party.name || '—', value }
  })
}

export function listSummary<Row extends SummarisedDocument>(input: ListSummaryInput<Row>): ListSummary {
  const { rows, partyKey, kind = 'sales' } = input
  const counted = kind === 'sales' ? rows.filter(row => row.status === 'active') : rows
  // Each document is converted once: the figures below all read the same amounts.
  const documents = counted.map(row => ({ row, amount: functionalAmountOf(row) }))
  const amountOf = (document: { amount: number }) => document.amount
  const count = counted.length
  const total = roundCents(documents.reduce((sum, { amount }) => sum + amount, 0))
  const vat = roundCents(counted.reduce((sum, row) => sum + functionalAmountOf(row, 'vat_total'), 0))
  return {
    count,
    cancelled: rows.length - count,
    total,
    vat,
    ...netAndAverage({ total, vat, count }),
    creditCount: counted.filter(row => row.payment_method === 'credit').length,
    series: sumByKey(
      documents.filter(({ row }) => row.date),
      ({ row }) => monthKey(row.date),
      amountOf,
    )
      .map(({ name, value }) => ({ key: name, value }))
      .sort((a, b) => oldestFirst(a.key, b.key)),
    top: named(
      topWithOther(
        sumByKey(documents, ({ row }) => accountOf(row, partyKey), amountOf),
        5,
      ),
      partiesOf(counted, partyKey),
    ),
    pay: sumByKey(
      counted,
      row => row.payment_method,
      () => 1,
    ),
  }
}
