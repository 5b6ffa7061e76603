import { cleanup, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { click, field, show } from '../../../tests/screen'
import { setBranchScope } from '../../foundation/access/scopes'
import type { InventoryItem, Warehouse } from '../../foundation/backend/schema'
import type { ListedStocktake } from './jsonColumns'
import { StocktakePanel } from './StocktakePanel'
import { stocktakeSteps } from './stocktakeSteps'

afterEach(() => {
  cleanup()
  setBranchScope([])
})

const items = [{ id: 'i', stock_by_warehouse: { Main: 5, Port: 2 } }] as unknown as InventoryItem[]
const warehouses = [
  { name: 'Main', code: 'M', branch_id: 'r', active: true },
  { name: 'New', code: 'N', branch_id: 'r', active: true },
  { name: 'Port', code: 'P', branch_id: 'j', active: true },
  { name: 'Closed', code: 'C', branch_id: 'r', active: false },
] as Warehouse[]
const stocktakes = [null, 'Port', 'Main'].map(
  warehouse => ({ id: warehouse ?? 'all', warehouse, status: 'counting', number: '1' }) as ListedStocktake,
)

test.each([
  ['the whole company', [], ['', 'Main', 'Port', 'New'], false, 3],
  ['one branch', ['r'], ['', 'Main', 'New'], true, 1],
])('who acts for %s counts there, also where nothing lies yet', (_, branches, offered, required, approvals) => {
  setBranchScope(branches)
  show(
    <StocktakePanel
      {...{ stocktakes, items, warehouses }}
      exists
      canApprove
      today="2026-12-31"
      settings={null}
      steps={stocktakeSteps}
      onChanged={() => {}}
    />,
  )
  expect(screen.getAllByTestId(/^stocktake-approve-/)).toHaveLength(approvals)
  click('stocktake-new')
  const choice = field('stocktake-f-warehouse') as unknown as HTMLSelectElement
  expect([...choice.options].map(({ value }) => value)).toEqual(offered)
  expect(choice.required).toBe(required)
})
