import { fireEvent, screen } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { withoutMarks } from '../../foundation/text/ltr'
import { DEFAULT_POS_HOTKEYS } from '../devices/hotkeys'
import { addCartLine, emptyCart } from '../offlineOutbox/cart'
import { CashierDesk } from './CashierDesk'

const item = { id: 'a', code: 'A', name: 'Tea', barcode: null, sale_price: 10, qty: 9, tracking: null }
const cart = addCartLine(emptyCart(), { ...item, asset_category: null })
const [line] = cart.lines
const ref = { current: null }
const ignore = () => {}

function openDesk(changes: Partial<ComponentProps<typeof CashierDesk>> = {}) {
  const calls = { onScanText: vi.fn(), onClearError: vi.fn(), onQty: vi.fn(), onRemove: vi.fn(), onSelect: vi.fn() }
  show(
    <CashierDesk
      {...{ onCustomer: ignore, onPay: ignore, onHold: ignore, onClear: ignore, onPrice: ignore, onDrawer: ignore }}
      {...{ onReprint: ignore, onReturn: ignore, onSales: ignore, onCloseShift: ignore, onRecall: ignore }}
      {...{ onExit: ignore, onBg: ignore }}
      {...calls}
      {...{ cart, lastId: line.id, selId: '', customers: [], keys: DEFAULT_POS_HOTKEYS, heldCount: 0, busy: false }}
      {...{ user: 'Sami', register: 'R1', branchName: '', shiftNumber: 'SH-1', rep: { count: 0, total: 0 } }}
      {...{ scanRef: ref, qtyRef: ref, customerRef: ref, scanError: '', hw: { drawer: { level: 'error' } } }}
      {...{ canPrice: true, canDrawer: true, canReturn: true, canClose: true }}
      {...changes}
    />,
  )
  return calls
}

const text = (testId: string) => withoutMarks(field(testId).textContent ?? '')
const enter = () => fireEvent.keyDown(field('cashier-scan'), { key: 'Enter' })

test('only what was typed goes out as a scan, and the next one ends its error', () => {
  const { onScanText, onClearError } = openDesk({ scanError: 'Barcode not found: X' })
  enter()
  type('cashier-scan', '  ')
  enter()
  expect(onScanText).not.toHaveBeenCalled()
  expect(onClearError).toHaveBeenCalledOnce()
  type('cashier-scan', '5*A')
  enter()
  expect(onScanText).toHaveBeenCalledExactlyOnceWith('5*A')
  expect(field('cashier-scan').value).toBe('')
})

test('a customer without a name is called one in the language of the page', () => {
  openDesk()
  expect(field('cashier-customer').value).toBe('Walk-in customer')
})

test('the quantity of the last line never becomes nothing by typing, and ends the line by its button', () => {
  const { onQty, onRemove, onSelect } = openDesk()
  for (const typed of ['0', '-2', '']) type('last-qty', typed)
  expect(onQty.mock.calls.filter(([, qty]) => qty !== 2)).toEqual([])
  click('last-minus')
  expect(onQty).toHaveBeenLastCalledWith(line, 0)
  fireEvent.click(screen.getByRole('button', { name: 'Remove line' }))
  expect(onRemove).toHaveBeenCalledWith(line)
  expect(onSelect).not.toHaveBeenCalled()
})

test('a cashier sees what he may not do, and the keys that he chose', () => {
  const keys = { ...DEFAULT_POS_HOTKEYS, pay: 'F12' }
  openDesk({ canPrice: false, canReturn: false, canClose: false, keys, heldCount: 2 })
  expect(field('cashier-price')).toMatchObject({ disabled: true, title: 'No permission to override price' })
  for (const id of ['cashier-returns', 'cashier-close-shift']) expect(screen.queryByTestId(id)).toBeNull()
  expect(text('cashier-pay')).toContain('Pay (F12)')
  expect(text('cashier-keys')).toContain('F12Pay')
  expect(text('cashier-recall')).toBe('Held (2)')
  expect([field('hw-drawer'), field('hw-scanner')].map(({ dataset }) => dataset.level)).toEqual([
    'error',
    'not_configured',
  ])
})
