import type { User } from '../../callers'

let documents = 0

/** Sells something in somebody's name, and gives the invoice's id. */
export async function sell(by: User, salesperson: string | null, date: string, price: number, changes: object = {}) {
  const id = `${by.id} sale ${++documents}`
  const items = [{ id: 'l', qty: 1, unit_price: price, tax_rate: 15 }]
  const sale = { id, date, customer_name: 'Noor', payment_method: 'credit', salesperson, items, ...changes }
  await by.query('select post_invoice($1)', [sale])
  return id
}

/** Takes a whole sale back. */
export const creditSale = (by: User, invoice_id: string, date: string) =>
  by.query('select post_invoice_note($1)', [
    { id: `${invoice_id} back`, invoice_id, type: 'credit', date, reason: 'Came back', items: [{ id: 'l', qty: 1 }] },
  ])

export const setTarget = (by: User, period: string, name: string | null, amount: number, commission = 2) =>
  by.query('insert into sales_targets (period, owner_name, target_amount, commission_pct) values ($1, $2, $3, $4)', [
    period,
    name,
    amount,
    commission,
  ])
