import { fireEvent, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { onToast } from '../../foundation/kit/notices/toasts'
import type { SupplyFigures } from './jsonColumns'
import { SupplyControlTower } from './SupplyControlTower'

const figures: SupplyFigures = {
  items: [
    { code: 'A', sold: 90, incoming: 0, planned: false },
    { code: 'B', sold: 90, incoming: 0, planned: true },
  ],
  suppliers: [],
  lateOrders: [{ id: 'po', number: 'PO-7', supplier: 'Amal', expected: '2026-01-01', daysLate: 3, total: 100 }],
}
const inventory = ['A', 'B', 'C'].map(code => ({
  id: `id-${code}`,
  code,
  name: `Item ${code}`,
  qty: 5,
  cost_price: 10,
}))

let missing: string[]
let calls: { name: string; body: Record<string, unknown> }[]
let draft: () => Response
let company = 0

beforeEach(() => {
  missing = []
  calls = []
  // Another company each time, so that nothing is known from the test before.
  tenantContext.set({ id: `company-${++company}`, scoped: true, opt: {} })
  vi.stubGlobal('fetch', async (url: string, { body }: { body?: string } = {}) => {
    const [, name] = /\/v1\/(?:rpc\/)?(\w+)/.exec(url) ?? []
    if (missing.includes(name)) return Response.json({ code: 'PGRST205', message: 'no table' }, { status: 404 })
    if (name === 'supply_figures') return Response.json(figures)
    if (name === 'inventory') return Response.json(inventory)
    if (body) calls.push({ name, body: JSON.parse(body) })
    if (name === 'draft_planned_orders') return draft()
    return Response.json(name === 'save_supply_params' ? { id: 'p', item_code: 'A', lead_time_days: 2 } : [])
  })
})
afterEach(() => vi.unstubAllGlobals())

test('a database without a place for parameters still plans, and says which file makes it', async () => {
  missing = ['supply_params', 'shipments']
  show(<SupplyControlTower tab="replenish" />)
  await screen.findByTestId('sc-row-A')
  expect(field('sc-sql-note').textContent).toContain('20261015400000_supply_chain_planning.sql')
  expect(field('sc-sug-A').textContent).toBe('46')
  expect(screen.queryByTestId('sc-params-A')).toBeNull()
})

test('nobody orders what is sold and never came, such as a visit', async () => {
  const [visit, ...goods] = inventory
  vi.stubGlobal('fetch', async (url: string) =>
    Response.json(
      url.includes('supply_figures')
        ? figures
        : url.includes('never_in_stock')
          ? [visit.id]
          : url.includes('/inventory')
            ? [{ ...visit, qty: -90 }, ...goods]
            : [],
    ),
  )
  show(<SupplyControlTower tab="replenish" />)
  await screen.findByTestId('sc-row-B')
  await waitFor(() => expect(screen.queryByTestId('sc-row-A')).toBeNull())
})

test('whoever may not edit sees the plan alone', async () => {
  show(<SupplyControlTower tab="replenish" canEdit={false} />)
  expect((await screen.findByTestId('sc-row-C')).dataset.status).toBe('dead')
  expect([screen.queryByTestId('sc-create-drafts'), screen.queryByTestId('sc-params-A')]).toEqual([null, null])
})

test('a confirmation without an answer is sent again as the same run', async () => {
  const told: string[] = []
  const stop = onToast(({ message }) => told.push(message))
  draft = () => {
    throw new TypeError('Failed to fetch')
  }
  show(<SupplyControlTower tab="replenish" />)
  await screen.findByTestId('sc-row-A')
  click('sc-create-drafts')
  // B waits on a draft.
  expect(screen.getAllByTestId('sc-draft').map(line => line.textContent)).toEqual([
    expect.stringMatching(/^No supplier chosen · Lines: 1.*460\.00/),
  ])
  click('sc-confirm')
  await waitFor(() => expect(told).toHaveLength(1))
  draft = () => Response.json([{ id: 'plan-1', tenant_id: 'another' }])
  await waitFor(() => expect(field('sc-confirm').disabled).toBe(false))
  click('sc-confirm')
  await waitFor(() => expect(screen.queryByTestId('sc-confirm')).toBeNull())
  const [first, second] = calls.filter(({ name }) => name === 'draft_planned_orders').map(({ body }) => body)
  expect(second.p_run).toBe(first.p_run)
  expect(second.p_orders).toMatchObject([{ supplier_name: '', items: [{ item_code: 'A', qty: 46 }] }])
  expect(told[1]).toBe('Drafts created: 1')
  stop()
})

test('parameters are whole days of a year and a quantity, signed by whoever works', async () => {
  show(<SupplyControlTower tab="replenish" user="Huda" />)
  await screen.findByTestId('sc-params-A')
  click('sc-params-A')
  expect(['lead', 'safety', 'moq', 'supplier'].map(key => field(`sc-p-${key}`).value)).toEqual(['14', '7', '1', ''])
  for (const [key, wrong, right] of [
    ['lead', '400', '-1.5'],
    ['safety', '365.5', ''],
    ['moq', '0', '2.5'],
  ]) {
    type(`sc-p-${key}`, wrong)
    click('sc-p-save')
    expect(field('sc-p-error').textContent).toContain('Lead time (days) / Min order qty')
    type(`sc-p-${key}`, right)
  }
  type('sc-p-supplier', ' Amal ')
  click('sc-p-save')
  await waitFor(() => expect(screen.queryByTestId('sc-p-form')).toBeNull())
  expect(calls.find(({ name }) => name === 'save_supply_params')?.body).toEqual({
    p_params: {
      ...{ item_code: 'A', supplier_name: 'Amal', updated_by: 'Huda' },
      ...{ lead_time_days: 2, safety_days: 0, min_order_qty: 2.5 },
      ...{ edition: expect.any(String), follows: null },
    },
  })
})

test('a figure of the tower opens its records, and each of them its tab', async () => {
  const onOpen = vi.fn()
  show(<SupplyControlTower onOpen={onOpen} />)
  await screen.findByTestId('sc-tile-critical')
  for (const [tile, name, target] of [
    ['critical', 'Item A', ['replenish', 'A']],
    ['overdue', 'PO-7', ['orders', 'po']],
  ] as const) {
    click(`sc-tile-${tile}`)
    expect(field('kpi-detail').textContent).toContain(name)
    fireEvent.click(screen.getAllByTestId('kpi-detail-open')[0])
    expect(onOpen).toHaveBeenLastCalledWith(...target)
  }
})
