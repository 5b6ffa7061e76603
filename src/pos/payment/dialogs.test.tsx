import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { addCartLine, emptyCart, settlePayment } from '../offlineOutbox/cart'
import { buildSale } from '../offlineOutbox/posInvoice'
import { DrawerOpenDialog } from './DrawerOpenDialog'
import { PriceOverrideDialog } from './PriceOverrideDialog'
import { ReceiptDialog } from './ReceiptDialog'

const item = { id: 'a', code: 'A', name: 'Tea', barcode: null, sale_price: 10, qty: 1, tracking: null }
const cart = addCartLine(emptyCart(), { ...item, asset_category: null })

const openPrice = () => {
  const onApply = vi.fn()
  show(<PriceOverrideDialog line={cart.lines[0]} busy={false} onApply={onApply} onClose={vi.fn()} />)
  return onApply
}

test.each([
  ['no price', '', 'cold', 'Enter a valid price.'],
  ['a price below nothing', '-1', 'cold', 'Enter a valid price.'],
  ['the price of now', '10.00', 'cold', 'The price did not change.'],
  ['a reason of two letters', '8', ' ab ', 'A reason is required.'],
])('no other price with %s', (_, price, reason, text) => {
  const onApply = openPrice()
  type('price-new', price)
  type('price-reason', reason)
  expect(field('price-modal').textContent).toContain(text)
  click('price-apply')
  expect(onApply).not.toHaveBeenCalled()
})

test('a price may be nothing, with its reason', async () => {
  const onApply = openPrice()
  expect(field('price-new').value).toBe('10')
  type('price-new', '٠')
  type('price-reason', ' gift ')
  await act(async () => fireEvent.submit(field('price-form')))
  expect(onApply).toHaveBeenCalledExactlyOnceWith({ price: 0, reason: 'gift' })
})

test('the drawer opens with a reason, once', async () => {
  const onOpen = vi.fn(() => new Promise<void>(() => {}))
  show(<DrawerOpenDialog busy={false} onOpen={onOpen} onClose={vi.fn()} />)
  type('drawer-reason', 'ab ')
  expect(field('drawer-send').disabled).toBe(true)
  type('drawer-reason', 'change for a customer ')
  click('drawer-send')
  click('drawer-send')
  expect(onOpen).toHaveBeenCalledExactlyOnceWith('change for a customer')
})

function openReceipt(cash: number, provisional = false) {
  const paid = settlePayment({ total: 11.5, cash })
  if (!paid.ok) throw new Error(paid.error)
  const place = { shift: { id: 's', number: 'SH-1' }, cashier: 'Sara', customers: [], settings: null, numbering: true }
  const { receipt } = buildSale(cart, paid, place, 'key')
  const onNew = vi.fn()
  show(
    <ReceiptDialog
      model={{ ...receipt, number: 'OFF-1', provisional }}
      autoPrint={false}
      setAutoPrint={vi.fn()}
      onPrint={vi.fn()}
      onNew={onNew}
      onClose={vi.fn()}
    />,
  )
  return onNew
}

test('a receipt shows the change, and whether its number is the last one', () => {
  openReceipt(20, true)
  expect(field('pos-receipt').textContent).toContain('8.50')
  expect(field('pos-receipt-provisional').textContent).toContain('OFF-1')
})

test('an exact payment leaves no change to show', () => {
  openReceipt(11.5)
  expect(field('pos-receipt').textContent).not.toContain('Change')
  expect(screen.queryByTestId('pos-receipt-provisional')).toBeNull()
})

test('a press that belongs to the payment doesn’t take the receipt away', () => {
  const onNew = openReceipt(20)
  expect(document.activeElement).toBe(field('receipt-new'))
  expect(fireEvent.keyDown(field('receipt-new'), { key: 'Enter', repeat: true })).toBe(false)
  fireEvent.click(field('receipt-new'), { detail: 2 })
  expect(onNew).not.toHaveBeenCalled()
  click('receipt-new')
  expect(onNew).toHaveBeenCalledTimes(1)
})
