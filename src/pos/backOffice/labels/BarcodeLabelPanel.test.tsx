/*
 * Tests the label panel as a user works it: choosing items, creating barcodes, printing and
 * logging. The shared table is replaced by a small store, which the faked barcode call writes to,
 * so a saved barcode comes back to the panel as it would from the backend. Printing and the log
 * are mocks whose calls are checked, and toasts are gathered in a list. The setup before each test
 * restores the stock, the log and the mocks, since the tests change them.
 */
import { act, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../../tests/screen'
import { onToast } from '../../../foundation/kit/notices/toasts'
import { printHtmlInFrame } from '../../../foundation/paper/printFrame'
import { createStore, useStore } from '../../../foundation/store'
import { readPosDeviceSettings } from '../../devices/posDevices'
import { BarcodeLabelPanel } from './BarcodeLabelPanel'

const item = (id: string, more: object = {}) => ({
  id,
  code: id,
  name: id,
  barcode: null,
  sale_price: 5,
  qty: 2,
  ...more,
})
/**
 * Filling `early` while `rows` is empty puts the panel in its state of partly loaded items.
 */
const stock = createStore({ rows: [] as ReturnType<typeof item>[], early: [] as ReturnType<typeof item>[] })
const giveBarcode = vi.fn()
const log = { exists: true as boolean | null, jobs: [], state: 'read', add: vi.fn() }

// Vitest lifts these mocks above the imports, so `stock`, `log` and `giveBarcode` may be used only
// inside functions that run later, not while the factory itself runs.
vi.mock('../../../foundation/backend/sharedTables', () => ({
  useSharedTable: () => ({
    ...useStore(stock, state => state),
    ...{ loading: false, connected: true, changeRow: (save: () => Promise<unknown>) => save().catch(() => null) },
  }),
}))
vi.mock('../../../foundation/backend/client', () => ({
  supabase: {
    // Former barcodes are answered with none; other calls go to giveBarcode with their arguments.
    rpc: async (name: string, asked: object) => (name === 'former_barcodes' ? { data: [] } : giveBarcode(asked)),
  },
}))
vi.mock('./useLabelLog', () => ({ useLabelLog: () => log }))
vi.mock('../../../foundation/paper/printFrame', () => ({ printHtmlInFrame: vi.fn() }))
vi.mock('../../../foundation/barcodes/barcodeSvg', () => ({ barcodeSvg: (text: string) => `[${text}]` }))

const toasts: string[] = []
onToast(({ message }) => toasts.push(message))
beforeEach(() => {
  localStorage.clear()
  // The listener above keeps pushing to this same array, so it is emptied in place.
  toasts.length = 0
  vi.clearAllMocks()
  // Without a yes here, generating would stop at the question.
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  log.exists = true
  log.add.mockResolvedValue(true)
  giveBarcode.mockImplementation(async ({ p_item, p_barcode: barcode }) => {
    // Tea is the item whose barcode can't be saved, which shows that one refusal doesn't stop the
    // rest.
    if (p_item === 'tea') return { error: new Error('refused') }
    stock.set({ rows: stock.get().rows.map(row => (row.id === p_item ? { ...row, barcode } : row)) })
    return { data: {} }
  })
  stock.set({
    early: [],
    rows: [
      item('pen', { barcode: 'A-1', qty: 12.7, stock_by_warehouse: { Jeddah: 3.7, Riyadh: 9 } }),
      item('tea', { warehouse: 'Jeddah', qty: 0 }),
      item('mug', { stock_by_warehouse: { Jeddah: 1 } }),
      item('nameless', { code: null }),
    ],
  })
})

const open = () => show(<BarcodeLabelPanel actor="Sara" settings={{ company_name: 'Noor' }} />)
const offered = () => screen.queryAllByTestId('label-pick').map(row => row.textContent)
const pick = (place: number) => screen.getAllByTestId('label-pick')[place].click()
const counts = () => screen.getAllByTestId<HTMLInputElement>('label-qty').map(({ value }) => value)

test('items of a warehouse get as many labels as lie there, and the job is written down', async () => {
  open()
  // Three of four: the item without a code isn't offered.
  expect(offered().length).toBe(3)
  type('label-wh', 'Riyadh')
  expect(offered()).toEqual(['penpen9'])
  type('label-wh', 'Jeddah')
  await waitFor(() => expect(offered().length).toBe(3))
  // Place 0 is picked twice, and the second time must not add a row.
  for (const place of [0, 0, 1, 2]) {
    pick(place)
    await waitFor(() => expect(screen.getAllByTestId('label-row').length).toBe(Math.max(1, place + 1)))
  }
  // Pen has 3.7 in Jeddah and gets 3, tea has 0 and still gets 1, mug has 1.
  expect(counts()).toEqual(['3', '1', '1'])
  expect([field('label-print').disabled, field('label-panel').textContent]).toEqual([
    true,
    expect.stringContaining('has no valid barcode.'),
  ])

  // What could not be saved stays without a barcode, and so keeps the job from being printed.
  click('label-generate')
  await waitFor(() => expect(toasts).toEqual([expect.stringContaining('created for 1 item.')]))
  expect(giveBarcode.mock.calls.map(([{ p_item }]) => p_item)).toEqual(['tea', 'mug'])
  expect(field('label-print').disabled).toBe(true)
  screen.getByLabelText('Remove tea').click()
  await waitFor(() => expect(field('label-print').disabled).toBe(false))

  click('label-print')
  await waitFor(() => expect(toasts.at(-1)).toContain('sent to the print dialog and logged'))
  const [[html]] = vi.mocked(printHtmlInFrame).mock.calls
  // The faked barcodeSvg sets each code in brackets, so this finds the printed ones: three for pen
  // and one for mug. Mug's last digit is the EAN-13 check digit: 2 + 3 × 2 = 8, and 10 − 8 = 2.
  expect(html.match(/(?<=\[)[^\]]+(?=\])/g)).toEqual(['A-1', 'A-1', 'A-1', '2000000000022'])
  expect(log.add).toHaveBeenCalledWith({
    ...{ operator: 'Sara', warehouse: 'Jeddah', template: 'std', total_labels: 4, outcome: 'sent_to_print' },
    items: [
      { code: 'pen', name: 'pen', barcode: 'A-1', qty: 3 },
      { code: 'mug', name: 'mug', barcode: '2000000000022', qty: 1 },
    ],
  })
  // The time of the test is left out, as it differs with each run.
  expect(readPosDeviceSettings().label).toMatchObject({ template: 'std', result: 'command_sent' })
})

test('without a log labels are printed all the same, and nobody is told that it was logged', async () => {
  log.exists = false
  log.add.mockResolvedValue(false)
  open()
  expect(field('label-not-enabled').textContent).toContain('20261030300000_pos_cashier_labels.sql')
  pick(0)
  await waitFor(() => expect(field('label-print').disabled).toBe(false))
  for (const [count, disabled] of [
    ['2.5', true],
    ['', true],
    ['5001', true],
    ['5000', false],
  ] as const) {
    type('label-qty', count)
    // The count is passed as the message, so that a failure names the value.
    expect(field('label-print').disabled, count).toBe(disabled)
  }
  type('label-qty', '1')
  click('label-print')
  await waitFor(() => expect(toasts).toEqual(['Sent to print but the job could not be logged.']))
  expect(printHtmlInFrame).toHaveBeenCalledTimes(1)
})

test('of very many items the first are offered at once, and get no codes before the last has come', async () => {
  const { rows } = stock.get()
  stock.set({ early: rows, rows: [] })
  open()
  type('label-search', 'none of these')
  expect(screen.queryByText('No matching items.')).toBeNull()
  type('label-search', 'mug')
  click('label-pick')
  expect(field('label-generate').disabled).toBe(true)
  // The store changes outside any event of React, so `act` makes the panel render before the next
  // click.
  act(() => stock.set({ early: [], rows }))
  click('label-generate')
  await waitFor(() => expect(giveBarcode).toHaveBeenCalledTimes(1))
})
