import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Shipment } from '../src/foundation/backend/schema'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('two people take one import through customs, each behind the other', async () => {
  const owner = await app.user('shipping.owner')
  const openShipments = async () => {
    const page = await app.openAs(owner.email)
    await openView(page, 'navgrp_purchasing', 'scm')
    await openTab(page, 'procurement-workspace-branch-log')
    return page
  }
  const page = await openShipments()
  await page.getByTestId('ship-new').click()
  expect(await page.getByTestId('ship-f-number').inputValue()).toBe('SHP-0001')
  await page.getByTestId('ship-f-party_name').fill('Bright')
  await page.getByTestId('ship-f-goods_value').fill('10000')
  await page.getByTestId('ship-f-exchange_rate').fill('3.75')
  await page.getByTestId('ship-save').click()
  await page.getByTestId('ship-f-form').waitFor({ state: 'detached' })

  const colleague = await openShipments()
  const row = (on: typeof page) => on.getByTestId(/^ship-row-/)
  const advance = (on: typeof page, status: string) =>
    on.getByTestId('ship-advance').filter({ hasText: `Move to: ${status}` })
  await row(colleague).click()
  await row(page).click()
  for (const status of ['In transit', 'At port', 'In customs']) await advance(page, status).click()

  // The colleague still sees it booked. What is past isn't done again, and then he sees where it is.
  await advance(colleague, 'In transit').click()
  await colleague.getByText('Cannot go backwards').waitFor()
  await advance(colleague, 'Cleared').click()
  await colleague.getByText('Enter the customs declaration number before clearing').waitFor()
  await colleague.getByTestId('ship-decl').fill('77')
  await advance(colleague, 'Cleared').click()
  await advance(colleague, 'Delivered').waitFor()

  await page.getByTestId('ship-cost-amount').fill('2150.25')
  await page.getByTestId('ship-cost-add').click()
  await page.getByTestId('ship-landed-total').filter({ hasText: '39,650.25' }).waitFor()
  // Nothing is left that closing could lose.
  await page.getByTestId('modal-close').click()
  await colleague.getByTestId('modal-close').click()
  await colleague.getByTestId('ship-detail').waitFor({ state: 'detached' })

  const { data } = await owner.client.from('shipments').select().single().throwOnError()
  expect(data).toMatchObject({ status: 'cleared', customs_declaration_no: '77' })
  const events: Shipment['events'] = data.events
  expect(events.map(({ status, by }) => [status, by])).toEqual(
    ['booked', 'in_transit', 'at_port', 'customs', 'cleared'].map(status => [status, 'المالك']),
  )
})
