import { expect, test } from 'vitest'
import type { InventoryItem } from '../foundation/backend/schema'
import { repriced, type SaleLine } from './saleLines'

test('nobody is offered the prices of the customer who was chosen before', () => {
  const paper = { id: 'paper' } as InventoryItem
  const line = (unit_price: SaleLine['unit_price'], item?: InventoryItem): SaleLine => ({
    ...{ id: `${unit_price}`, description: '', qty: 1, unit_price, item },
  })
  const lines = [line(15.5, paper), line('15.50', paper), line('14', paper), line(15.5)]
  const now = repriced(
    lines,
    () => 15.5,
    () => 18,
  )
  expect(now.map(({ unit_price }) => unit_price)).toEqual([18, 18, '14', 15.5])
})
