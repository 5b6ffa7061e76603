/*
 * Works out what each customer still owes on credit and how old that debt is. Invoices and cash
 * book entries are first grouped by customer, then each customer's collections are used up against
 * the invoices in order of due date, and what remains falls into buckets by age. Sums run in
 * halalas and become riyals only in the finished row, so that fractions don't add up to errors.
 */
import type { CashboxMovement, SalesInvoice } from '../foundation/backend/schema'
import { monthKeys } from '../foundation/reports/series'
import { functionalAmountOf } from '../foundation/tax/currency'
import { fromHalalas, toHalalas } from '../foundation/tax/invoiceMaths'
import { diffDays, todayISO } from '../foundation/text/dates'

/** What one customer owes and for how long, in riyals. */
export interface AgingRow {
  customer: string
  totalInvoiced: number
  /**
   * All collections of the customer, including any from before the months of the trend.
   */
  totalCollected: number
  totalOutstanding: number
  buckets: { b0_30: number; b31_60: number; b61_90: number; b90plus: number }
  /** Newly owed less collected, for the last six months. */
  trend: number[]
}

type Bucket = keyof AgingRow['buckets']
type Entry = { date: string; halalas: number }

/** The words by which the cash book tells whose money came in. */
export const COLLECTION_PREFIX = 'تحصيل من العميل: '

const TREND_MONTHS = 6

/**
 * Upper limits belong to the younger bucket: 30 days is still `b0_30`, 31 is `b31_60`. A debt not
 * yet due has an age below 0 and lands in `b0_30` as well.
 */
function bucketOf(age: number): Bucket {
  if (age <= 30) return 'b0_30'
  if (age <= 60) return 'b31_60'
  return age <= 90 ? 'b61_90' : 'b90plus'
}

function entriesBy<R>(rows: R[], key: (row: R) => string | null, entry: (row: R) => Entry): Map<string, Entry[]> {
  const groups = new Map<string, Entry[]>()
  for (const row of rows) {
    const name = key(row)
    // A null key leaves the row out; this is how the callers filter. An empty name isn't null and
    // forms a group of its own.
    if (name === null) continue
    const group = groups.get(name)
    if (group) group.push(entry(row))
    else groups.set(name, [entry(row)])
  }
  return groups
}

/** Open credit invoices by customer; what was collected settles the oldest first. */
export function debtAging(
  invoices: Pick<SalesInvoice, 'payment_method' | 'status' | 'customer_name' | 'date' | 'due_date'>[],
  cashbox: Pick<CashboxMovement, 'description' | 'amount' | 'date'>[],
  today = todayISO(),
): AgingRow[] {
  // Age, order and trend all go by the due date, and by the invoice date only where there is none.
  const sold = entriesBy(
    invoices,
    invoice => (invoice.payment_method === 'credit' && invoice.status === 'active' ? invoice.customer_name : null),
    invoice => ({
      date: invoice.due_date || invoice.date || '',
      halalas: toHalalas(functionalAmountOf(invoice)),
    }),
  )
  const collected = entriesBy(
    cashbox,
    ({ description }) =>
      description?.startsWith(COLLECTION_PREFIX) ? description.slice(COLLECTION_PREFIX.length) : null,
    movement => ({ date: movement.date ?? '', halalas: toHalalas(movement.amount) }),
  )
  const months = monthKeys(today, TREND_MONTHS)
  const sum = (entries: Entry[]) => entries.reduce((all, { halalas }) => all + halalas, 0)

  // Goes by customers with invoices, so collections under a name without any credit invoice don't
  // show up.
  return [...sold].flatMap(([customer, entries]) => {
    const collections = collected.get(customer) ?? []
    const buckets = { b0_30: 0, b31_60: 0, b61_90: 0, b90plus: 0 }
    let left = sum(collections)
    // ISO dates sort correctly as text. An entry without a date sorts first and is therefore
    // settled first.
    for (const { date, halalas } of entries.sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0))) {
      // With 110 left and an invoice of 100, 100 is applied and 10 carries over to the next. Once
      // nothing is left, later invoices stay open in full.
      const applied = Math.min(left, halalas)
      left -= applied
      // Without a date the age counts as 0.
      buckets[bucketOf(date ? diffDays(date.slice(0, 10), today) : 0)] += halalas - applied
    }
    const outstanding = Object.values(buckets).reduce((all, part) => all + part, 0)
    // A single halala doesn't count as debt. Customers who paid everything, or more, get no row.
    if (outstanding <= 1) return []

    // An entry without a date belongs to no month, so it counts in the totals but not in the
    // trend.
    const inMonth = (month: string) => (entry: Entry) => entry.date.startsWith(month)
    return [
      {
        customer,
        totalInvoiced: fromHalalas(sum(entries)),
        totalCollected: fromHalalas(sum(collections)),
        totalOutstanding: fromHalalas(outstanding),
        buckets: {
          b0_30: fromHalalas(buckets.b0_30),
          b31_60: fromHalalas(buckets.b31_60),
          b61_90: fromHalalas(buckets.b61_90),
          b90plus: fromHalalas(buckets.b90plus),
        },
        trend: months.map(month =>
          fromHalalas(sum(entries.filter(inMonth(month))) - sum(collections.filter(inMonth(month)))),
        ),
      },
    ]
  })
}
