import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addCartLine, cartTotals, emptyCart, settlePayment } from '../src/pos/offlineOutbox/cart'
import { buildSale } from '../src/pos/offlineOutbox/posInvoice'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('what a till sold is in its report, and its cash is due until the bank has it', async () => {
  const { email, client } = await app.user('shop.owner')
  const rows = async <Row>(request: PromiseLike<{ data: Row | null }>) => (await request).data!
  const branch = await rows(client.from('branches').insert({ name: 'Main street' }).select().single().throwOnError())
  const register = await rows(
    client.from('pos_registers').insert({ name: 'Front', branch_id: branch.id }).select().single().throwOnError(),
  )
  const tea = await rows(
    client
      .from('inventory')
      .insert({ code: 'TEA', name: 'Tea', sale_price: 10, qty: 9 })
      .select()
      .single()
      .throwOnError(),
  )
  const opening = { p_id: randomUUID(), p_cashier: 'Sara', p_register_id: register.id }
  const shift = await rows(client.rpc('pos_open_shift', opening).throwOnError())
  const cart = addCartLine(emptyCart(), tea)
  const paid = settlePayment({ total: cartTotals(cart).total, cash: 20 })
  if (!paid.ok) throw new Error(paid.error)
  const place = { shift, cashier: 'Sara', register, customers: [], settings: null, numbering: true }
  await client.rpc('pos_checkout', { p: buildSale(cart, paid, place, randomUUID()) }).throwOnError()

  const page = await app.openAs(email)
  const field = (name: string) => page.getByTestId(name)
  await openView(page, 'navgrp_pos', 'pos')
  await field('rep-registers').getByText('BR01-POS01').waitFor()
  expect(await field('dash-kpi-s').textContent()).toContain('11.50 SAR')
  expect(await field('rep-best').getByRole('row').nth(1).textContent()).toContain('Tea')

  await openTab(page, 'posadmin-workspace-branch-dep')
  await page.getByText('1 register holds cash not yet deposited.').waitFor()
  await field('pos-dep-new').click()
  expect(await field('pos-dep-f-amount').inputValue()).toBe('11.5')
  await field('pos-dep-save').click()
  await field('pos-dep-save').waitFor({ state: 'detached' })
  const due = page.getByText('1 register holds cash not yet deposited.')
  await due.waitFor({ state: 'detached' })

  // Rejected, it is due again.
  await field('pos-deposits').getByRole('button', { name: 'Reject' }).click()
  await page.getByText('Deposit rejected; the amount is due again.').waitFor()
  await due.waitFor()
  expect(await rows(client.from('pos_deposits').select('status, amount'))).toEqual([
    { status: 'rejected', amount: 11.5 },
  ])
})
