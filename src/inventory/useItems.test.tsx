import { act, createEvent, fireEvent, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, expect, test, vi } from 'vitest'
import { field, scan, show, type } from '../../tests/screen'
import { supabase } from '../foundation/backend/client'
import type { InventoryItem, PurchaseOrder } from '../foundation/backend/schema'
import { itemSearch } from './itemSearch'
import { PurchaseOrderForm } from './purchasing/PurchaseOrderForm'
import { itemsOnServer } from './useItems'

const item = (fields: Partial<InventoryItem>) => ({ id: `id-${fields.code}`, ...fields }) as InventoryItem
const stock = itemSearch([
  item({ code: 'A1', name: 'Apple', cost_price: 4 }),
  item({ code: 'A12', name: 'Apricot', cost_price: 5 }),
  item({ code: 'B2', name: 'Phone', cost_price: 900, barcode: '628100002' }),
])

/** Answers only when told, as a slow line does. */
let answers: (() => void)[] = []
const onceAnswered = (check: () => void) =>
  waitFor(() => {
    for (const send of answers.splice(0)) send()
    check()
  })
const asked: unknown[] = []

function ask(_: string, { p_text, p_codes }: { p_text?: string; p_codes?: string[] }) {
  asked.push(p_text ?? p_codes)
  const data =
    p_text === undefined
      ? p_codes?.flatMap(code => stock.byCode(code) ?? stock.byBarcode(code) ?? [])
      : p_text
        ? stock.search(p_text, 8)
        : []
  return new Promise(resolve => answers.push(() => resolve({ data, error: null })))
}

function open(initial?: PurchaseOrder) {
  answers = []
  asked.length = 0
  vi.spyOn(supabase, 'rpc').mockImplementation(ask as never)
  show(
    <PurchaseOrderForm
      onSave={async () => null}
      onClose={() => {}}
      inventory={itemsOnServer()}
      {...{ initial, suppliers: [] }}
    />,
  )
  return userEvent.setup({ delay: null })
}
/** As `scan`, with what the keys leave in the field. */
function scanInto(testId: string, code: string) {
  const target = field(testId)
  for (const key of code) {
    const press = createEvent.keyDown(target, { key })
    Object.defineProperty(press, 'timeStamp', { value: 1 })
    fireEvent(target, press)
    type(testId, target.value + key)
  }
  fireEvent.keyDown(target, { key: 'Enter' })
}
const line = (at: number) => ['code', 'description', 'qty', 'price'].map(name => field(`po-line-${at}-${name}`).value)

afterEach(() => void vi.restoreAllMocks())

test('Enter waits for what the server finds, and takes the first of it', async () => {
  const user = open()
  await user.click(field('po-line-0-code'))
  await user.keyboard('apr{Enter}')
  expect(line(0)).toEqual(['apr', '', '1', '0'])
  await onceAnswered(() => expect(line(0)).toEqual(['A12', 'Apricot', '1', '5']))
  expect(document.activeElement).toBe(field('po-line-0-qty'))
  // What was typed on meanwhile is asked for only as it stands in the end.
  expect(asked).toEqual(['', 'apr'])
})

test('a code that was typed and left brings its item, but takes away nothing that was typed since', async () => {
  const user = open()
  await user.type(field('po-line-0-code'), 'a1')
  await user.click(field('po-line-0-qty'))
  await user.keyboard('7')
  await onceAnswered(() => expect(line(0)).toEqual(['A1', 'Apple', '7', '4']))

  await user.click(field('po-add-line'))
  await user.keyboard('b2')
  await user.type(field('po-line-1-description'), 'Used phone')
  await onceAnswered(() => expect(asked).toContainEqual(['b2']))
  await onceAnswered(() => expect(line(1)).toEqual(['b2', 'Used phone', '1', '0']))
})

test('scans count each piece, however late their answers come', async () => {
  open()
  act(() => field('po-line-0-description').focus())
  scan('628100002')
  scan('628100002')
  await onceAnswered(() => expect(line(0)).toEqual(['B2', 'Phone', '2', '900']))
})

test('what is scanned and no item stays where it was, also when the next scan came before the answer', async () => {
  open()
  scanInto('po-line-0-description', 'SN-0001')
  scanInto('po-line-0-description', '628100002')
  await onceAnswered(() => expect(line(1)).toEqual(['B2', 'Phone', '1', '900']))
  expect(line(0)).toEqual(['', 'SN-0001', '1', '0'])
})
