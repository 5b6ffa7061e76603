import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show } from '../../tests/screen'
import type { InventoryItem } from '../foundation/backend/schema'
import { onToast } from '../foundation/kit/notices/toasts'
import { printHtmlInFrame } from '../foundation/paper/printFrame'
import { createStore, useStore } from '../foundation/store'
import { ItemLabelDialog } from './ItemLabelDialog'

vi.mock('../foundation/paper/printFrame', () => ({ printHtmlInFrame: vi.fn() }))
// Whether scanners read what is drawn is tried in a browser.
vi.mock('../foundation/barcodes/barcodeSvg', () => ({ barcodeSvg: (text: string) => `[${text}]` }))

const item = (id: string, barcode: string | null = null) =>
  ({ id, code: id, name: id, barcode, sale_price: 5 }) as InventoryItem
const taken = item('other', ' 2000000000015 ')
/** The register, as it is by now. */
const register = createStore({ rows: [] as InventoryItem[] })
const setBarcode = (id: string, barcode: string) =>
  register.set({ rows: register.get().rows.map(row => (row.id === id ? { ...row, barcode } : row)) })
function Dialog(props: Pick<ComponentProps<typeof ItemLabelDialog>, 'items' | 'onSaveBarcode'>) {
  const { rows } = useStore(register, state => state)
  return <ItemLabelDialog open onClose={() => {}} allItems={rows} {...props} />
}

const former = vi.hoisted(() => vi.fn(async () => ({ data: ['2000000000022'] })))
vi.mock('../foundation/backend/client', () => ({ supabase: { rpc: former } }))

const toasts: string[] = []
onToast(({ message }) => toasts.push(message))
beforeEach(() => {
  toasts.length = 0
  vi.mocked(printHtmlInFrame).mockClear()
})

const counts = () => screen.getAllByTestId<HTMLInputElement>('item-label-qty')
const printed = () => vi.mocked(printHtmlInFrame).mock.calls[0][0].match(/(?<=\[)[^\]]+(?=\])/g)

test('items get barcodes of their own, and what was not saved is printed on no label', async () => {
  const refused = new Set(['tea'])
  const save = vi.fn(async (id: string, code: string) => {
    if (!refused.has(id)) setBarcode(id, code)
    return !refused.has(id)
  })
  const items = [item('pen', 'A-1'), item('tea'), item('mug', 'قدح')]
  register.set({ rows: [...items, taken] })
  show(<Dialog items={items} onSaveBarcode={save} />)
  const print = field('item-label-print')
  expect(print.textContent).toBe('Print 1 sticker')

  click('item-label-generate')
  await waitFor(() => expect(print.textContent).toBe('Print 2 stickers'))
  expect(save.mock.calls).toEqual([
    // On goods that had 2000000000022 its labels still are.
    ['tea', '2000000000039'],
    ['mug', '2000000000046'],
  ])
  expect(toasts).toEqual([])

  fireEvent.change(counts()[0], { target: { value: '2' } })
  click('item-label-print')
  await waitFor(() => expect(printHtmlInFrame).toHaveBeenCalled())
  expect(printed()).toEqual(['A-1', 'A-1', '2000000000046'])

  // Its maker's came with the next delivery.
  act(() => setBarcode('mug', '6281000000017'))
  vi.mocked(printHtmlInFrame).mockClear()
  await waitFor(() => expect(field('item-label-print').disabled).toBe(false))
  click('item-label-print')
  await waitFor(() => expect(printHtmlInFrame).toHaveBeenCalled())
  expect(printed()).toEqual(['A-1', 'A-1', '6281000000017'])

  // Another item can have the refused one.
  refused.clear()
  await waitFor(() => expect(field('item-label-generate').disabled).toBe(false))
  click('item-label-generate')
  await waitFor(() => expect(toasts).toEqual(['Internal barcodes were created and saved on the items.']))
  expect(save).toHaveBeenLastCalledWith('tea', '2000000000053')
  expect(screen.queryByTestId('item-label-generate')).toBeNull()
})

test('a count that is none prints nothing, and of many items the first are taken', () => {
  const items = Array.from({ length: 75 }, (_, place) => item(`i${place}`, `A-${place}`))
  show(<ItemLabelDialog open onClose={() => {}} items={items} allItems={items} onSaveBarcode={vi.fn()} />)
  expect([counts().length, field('item-label-print').textContent]).toEqual([60, 'Print 60 stickers'])
  for (const [count, enabled] of [
    ['2.5', false],
    ['', false],
    ['0', false],
    ['4941', true],
    ['4942', false],
  ] as const) {
    fireEvent.change(counts()[0], { target: { value: count } })
    expect(field('item-label-print').disabled, count).toBe(!enabled)
  }
})
