/*
 * Drives the whole tab through the page, with mocked saving functions in place of stored data.
 * `open` renders it with one list, two customers and two items, lets a test replace any prop, and
 * returns the mocks so that their calls can be checked. The tests cover writing and searching
 * lists, assigning customers, and what is shown without edit rights or after a failed read.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { Customer, InventoryItem, PriceList } from '../../foundation/backend/schema'
import { PriceListsTab } from './PriceListsTab'

/**
 * 'A1' is also the beginning of 'A12', so typing the second code passes through the first.
 */
const items = [
  { id: '1', code: 'A1', name: 'Tea', sale_price: 5 },
  { id: '2', code: 'A12', name: 'Coffee', sale_price: 30 },
] as InventoryItem[]
const wholesale = {
  id: 'w',
  name: 'Wholesale',
  active: true,
  items: [{ code: 'A1', name: 'Tea', price: 4 }],
} as PriceList
const customers = [
  { id: 'n', name: 'Noor', price_list_id: 'w' },
  { id: 'h', name: 'Huda', price_list_id: 'deleted' },
] as Customer[]

function open(props: Partial<Parameters<typeof PriceListsTab>[0]> = {}) {
  // Saving a list answers null by default, which counts as not saved; a test that needs it to
  // succeed has to say so.
  const steps = {
    onSaveList: vi.fn().mockResolvedValue(null),
    onDeleteList: vi.fn().mockResolvedValue(true),
    onAssign: vi.fn().mockResolvedValue(true),
  }
  show(
    <PriceListsTab
      {...{ lists: [wholesale], customers, inventory: items, planReady: true, canEdit: true }}
      {...steps}
      {...props}
    />,
  )
  return steps
}

test('a list stays open until it is saved, and passes no price on from one code to the next', async () => {
  const { onSaveList } = open()
  click('pl-new')
  type('pl-name', ' Spring ')
  // The focus makes the row remember its line with the price still blank, which each of the codes
  // typed next starts from.
  fireEvent.focus(field('pl-code'))
  for (const code of ['A', 'A1', 'A12']) type('pl-code', code)
  click('pl-save')
  await waitFor(() => expect(field('pl-save').disabled).toBe(false))
  expect(field('pl-name').value).toBe(' Spring ')
  onSaveList.mockResolvedValue({})
  click('pl-save')
  await waitFor(() => expect(screen.queryByTestId('pl-form')).toBeNull())
  const values = { name: 'Spring', active: true, valid_from: null, valid_to: null }
  // Undefined stands for a new list. The price is 30 and not the 5 that 'A1' brought along the
  // way.
  expect(onSaveList).toHaveBeenLastCalledWith(undefined, {
    ...values,
    items: [{ code: 'A12', name: 'Coffee', price: 30 }],
  })
})

test('a price is found and changed among very many', async () => {
  const many = Array.from({ length: 20_000 }, (_, n) => ({ code: `P${n}`, name: `Item ${n}`, price: n }))
  const { onSaveList } = open({ lists: [{ ...wholesale, items: many }] })
  click('pl-row-w')
  expect(screen.getAllByTestId('pl-code').length).toBeLessThan(100)
  // The search leaves one line, so there is a single price field to type into.
  type('pl-search', 'item 19999')
  type('pl-price', '7')
  click('pl-save')
  await waitFor(() => expect(onSaveList).toHaveBeenCalled())
  const [, { items }] = onSaveList.mock.calls[0]
  expect(items).toHaveLength(20_000)
  expect(items.slice(-2)).toEqual([many[19_998], { ...many[19_999], price: 7 }])
})

test('customers are given another list, or none', async () => {
  const { onAssign } = open()
  const [noor, huda] = screen.getAllByTestId<HTMLSelectElement>('assign-select')
  // 'deleted' matches no list, so Huda's select shows the empty option.
  expect([noor.value, huda.value]).toEqual(['w', ''])
  fireEvent.change(noor, { target: { value: '' } })
  fireEvent.change(huda, { target: { value: 'w' } })
  await waitFor(() => expect(noor.disabled).toBe(false))
  expect(onAssign.mock.calls).toEqual([
    [customers[0], null],
    [customers[1], 'w'],
  ])
})

test('others see the lists and change nothing', () => {
  open({ canEdit: false })
  expect(screen.queryByTestId('pl-new')).toBeNull()
  expect(screen.queryByTestId('assign-select')).toBeNull()
  click('pl-row-w')
  expect(screen.queryByTestId('pl-form')).toBeNull()
  // The list is still named, as text in place of the select.
  expect(field('pl-customers-row-n').textContent).toContain('Wholesale')
})

test('customers that couldn’t be read don’t pass for none', () => {
  const onRetryCustomers = vi.fn()
  // An empty array alone would read as having no customers; the retry function is what tells a
  // failed read from that.
  open({ customers: [], onRetryCustomers })
  click('pl-customers-retry')
  expect(onRetryCustomers).toHaveBeenCalledOnce()
})

test('customers of one name are told apart', () => {
  open({ customers: ['C-1', 'C-2'].map(code => ({ id: code, name: 'Noor', code }) as Customer) })
  expect(['C-1', 'C-2'].map(code => field(`pl-customers-row-${code}`).textContent?.includes(code))).toEqual([
    true,
    true,
  ])
})

test('a list whose prices no longer hold doesn’t read as if they did', () => {
  // An end in the past outweighs `active: true`.
  open({ lists: [{ ...wholesale, valid_to: '2020-01-31' }] })
  expect(screen.getByTestId('pl-row-w').textContent).toContain('Ended')
})
