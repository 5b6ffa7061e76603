import { randomUUID } from 'node:crypto'
import { addCartLine, cartTotals, emptyCart, settlePayment } from '../../src/pos/offlineOutbox/cart'
import { buildSale } from '../../src/pos/offlineOutbox/posInvoice'
import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

const LINES = 20

/** Selling a basket, in a shop with 50,000 items that has sold for ten years. */
export default async function checkout(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  const opened = { p_id: randomUUID(), p_cashier: 'Sami', p_register_id: 'till' }
  const { data: shift } = await client.rpc('pos_open_shift', opened).throwOnError()
  const { data: items } = await client.from('inventory').select().limit(1000).throwOnError()
  const register = { id: 'till', branch_id: 'main' }
  const place = { shift, cashier: 'Sami', register, customers: [], settings: null, numbering: true }
  let sold = 0
  const sell = async () => {
    let cart = emptyCart()
    for (let line = 0; line < LINES; line++) cart = addCartLine(cart, items![sold++ % items!.length], 2)
    const { total } = cartTotals(cart)
    const paid = settlePayment({ total, cash: total - 10, card: 10 })
    if (!paid.ok) throw new Error(paid.error)
    await client.rpc('pos_checkout', { p: buildSale(cart, paid, place, randomUUID()) }).throwOnError()
  }
  report(`Sell ${LINES} lines at a till`, usualAndLongest(await timesOf(sell, 50)), 'under 60 ms')
  await client.rpc('pos_close_shift', { p_shift_id: shift.id, p_counted_cash: 0 }).throwOnError()
  await backend.close()
}
