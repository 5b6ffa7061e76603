import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import type { SalesInvoice } from '../../../src/foundation/backend/schema'
import { newOwner, newStaff } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('nothing is left of what a colleague writes on a sample while others delete them', async () => {
  for (let round = 0; round < 4; round++) {
    const owner = await newOwner(db)
    const colleagues = await Promise.all([1, 2].map(() => newStaff(db, owner, { is_admin: true })))
    await owner.query("select demo_seed('retail')")
    const [sale] = await owner.query<SalesInvoice>("select * from invoices where payment_method = 'credit' limit 1")
    const note = { id: `${owner.id}-note`, invoice_id: sale.id, type: 'credit', date: sale.date, reason: 'Returned' }
    const [, first, second] = await Promise.allSettled([
      // Too late, it finds its invoice gone.
      owner.query('select post_invoice_note($1)', [{ ...note, items: [{ id: sale.items[0].id, qty: 1 }] }]),
      ...colleagues.slice(round % 2).map(colleague => colleague.query('select demo_clear()')),
    ])
    expect([first?.status, second?.status ?? 'fulfilled']).toEqual(['fulfilled', 'fulfilled'])
    expect(await owner.query('select number from invoice_notes')).toEqual([])
    expect(await owner.query('select memo from journal_entries')).toEqual([])
  }
})
