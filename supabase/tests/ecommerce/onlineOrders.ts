import type { Database } from '../../../backend/database'
import { serverOf, type User } from '../../callers'

let orders = 0

/** A store of a company, whose orders arrive without a call, and the steps of its staff. */
export async function openShelf(db: Database, owner: User, store = {}) {
  const add = async (user: User, table: string, row: object) => {
    const [names, values] = [Object.keys(row), Object.values(row)]
    const sql = `insert into ${table} (${names}) values (${names.map((_, at) => `$${at + 1}`)}) returning id`
    return (await user.query<{ id: string }>(sql, values))[0].id
  }
  const slug = `s${++orders}`
  const store_id = await add(owner, 'ecom_stores', { name: 'Shop', slug, ...store })

  const call = async (name: string, values: unknown[], by = owner) => {
    const sql = `select ${name}(${values.map((_, at) => `$${at + 1}`)}) as answer`
    return (await by.query<{ answer: { ok: boolean; error?: string; code?: string } }>(sql, values))[0].answer
  }
  const list = (inventory_id: string, fixed_price: number, listing = {}) =>
    add(owner, 'ecom_listings', { store_id, inventory_id, fixed_price, published: true, ...listing })
  return {
    store_id,
    call,
    list,
    /** Offers an item at a price, of which 100 are there. */
    async offer(fixed_price: number, item = {}, listing = {}) {
      const code = `C${++orders}`
      const inventory_id = await add(owner, 'inventory', { code, name: `Cup ${code}`, qty: 100, ...item })
      return { id: await list(inventory_id, fixed_price, listing), inventory_id, code }
    },
    /** An order that arrived: so many pieces of each listing. */
    receive: (pieces: Record<string, number>, order = {}) =>
      add(serverOf(db, owner), 'ecom_orders_in', {
        ...{ store_id, external_id: `W-${++orders}`, customer_name: 'Noor', currency: 'SAR', content_hash: '' },
        items: Object.entries(pieces).map(([listing_id, qty]) => ({ listing_id, qty })),
        ...order,
      }),
    /** Takes steps that must succeed. */
    async steps(...steps: [name: string, ...values: unknown[]][]) {
      for (const [name, ...values] of steps) {
        const answer = await call(name, values)
        if (!answer.ok) throw new Error(`${name}: ${JSON.stringify(answer)}`)
      }
    },
    async money(order: string) {
      const sql = `select to_jsonb(money) as money from ecom_order_fin as money where order_id = $1`
      return (await owner.query<{ money: Record<string, unknown> }>(sql, [order]))[0]?.money
    },
    async stock(item: string) {
      return (await owner.query<{ qty: number }>('select qty::float from inventory where id = $1', [item]))[0].qty
    },
    /** What stands on the accounts of the books by their roles, debits above 0. */
    async books(): Promise<Record<string, number>> {
      const rows = await owner.query<{ role: string; amount: number }>(
        `select role, sum(debit - credit)::float as amount
         from journal_lines join ecom_account_map as map on code = account group by role having sum(debit - credit) <> 0`,
      )
      return Object.fromEntries(rows.map(({ role, amount }) => [role, amount]))
    },
  }
}
