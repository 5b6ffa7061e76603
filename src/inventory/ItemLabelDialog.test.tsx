import { fireEvent, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show } from '../../tests/screen'
import type { InventoryItem } from '../foundation/backend/schema'
import { onToast } from '../foundation/kit/notices/toasts'
import { printHtmlInFrame } from '../foundation/paper/printFrame'
import { ItemLabelDialog } from './ItemLabelDialog'

vi.mock('../foundation/paper/printFrame', () => ({ printHtmlInFrame: vi.fn() }))
// Whether scanners read what is drawn is tried in a browser.
vi.mock('../foundation/barcodes/barcodeSvg', () => ({ barcodeSvg: (text: string) => `[${text}]` }))

const item = (id: string, barcode: string | null = null) =>
  ({ id, code: id, name: id, barcode, sale_price: 5 }) as InventoryItem
const taken = item('other', ' 2000000000015 ')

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
  const save = vi.fn(async (id: string, _code: string) => !refused.has(id))
  const items = [item('pen', 'A-1'), item('tea'), item('mug', 'قدح')]
  show(<ItemLabelDialog open onClose={() => {}} items={items} allItems={[...items, taken]} onSaveBarcode={save} />)
  const print = field('item-label-print')
  expect(print.textContent).toBe('Print 1 sticker')

  click('item-label-generate')
  await waitFor(() => expect(print.textContent).toBe('Print 2 stickers'))
  expect(save.mock.calls).toEqual([
    ['tea', '2000000000022'],
    ['mug', '2000000000039'],
  ])
  expect(toasts).toEqual([])

  fireEvent.change(counts()[0], { target: { value: '2' } })
  click('item-label-print')
  await waitFor(() => expect(printHtmlInFrame).toHaveBeenCalled())
  expect(printed()).toEqual(['A-1', 'A-1', '2000000000039'])

  // Another item can have the refused one.
  refused.clear()
  await waitFor(() => expect(field('item-label-generate').disabled).toBe(false))
  click('item-label-generate')
  await waitFor(() => expect(toasts).toEqual(['Internal barcodes were created and saved on the items.']))
  expect(save).toHaveBeenLastCalledWith('tea', '2000000000046')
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
