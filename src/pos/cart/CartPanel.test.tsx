import { fireEvent, screen } from '@testing-library/react'
import { type ComponentProps, useEffect, useState } from 'react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { DEFAULT_POS_HOTKEYS } from '../devices/hotkeys'
import {
  addCartLine,
  emptyCart,
  type PosCart,
  removeCartLine,
  type SaleItem,
  setCartLineQty,
  updateCartLine,
} from '../offlineOutbox/cart'
import { CartPanel } from './CartPanel'

const item = (code: string, tracking: SaleItem['tracking'] = null): SaleItem => ({
  ...{ id: code, code, name: `Item ${code}`, barcode: null, asset_category: null },
  ...{ sale_price: 10, qty: 9, tracking },
})
const cartOf = (...items: SaleItem[]): PosCart => items.reduce((cart, one) => addCartLine(cart, one), emptyCart())

type Told = Pick<ComponentProps<typeof CartPanel>, 'onPrice' | 'onPay' | 'onHold' | 'onClear' | 'onRecall'>

interface TillProps extends Told {
  start: PosCart
  onCart: (cart: PosCart) => void
  canPrice?: boolean
  maxDiscount?: number
}

/** The panel with a cart that does what it is told, as on the till's screen. */
function Till({ start, onCart, canPrice = true, ...told }: TillProps) {
  const [cart, setCart] = useState(start)
  useEffect(() => onCart(cart), [cart, onCart])
  return (
    <CartPanel
      {...told}
      cart={cart}
      customers={[]}
      heldCount={2}
      canPrice={canPrice}
      keys={{ ...DEFAULT_POS_HOTKEYS, pay: 'F12' }}
      onCustomer={customer => setCart({ ...cart, customer })}
      onQty={(line, qty) => setCart(setCartLineQty(cart, line.id, qty))}
      onRemove={line => setCart(removeCartLine(cart, line.id))}
      onLine={(line, patch) => setCart(updateCartLine(cart, line.id, patch))}
      onDiscount={patch => setCart({ ...cart, ...patch })}
    />
  )
}

function open(start: PosCart, rights: { canPrice?: boolean; maxDiscount?: number } = {}) {
  const told = { onPrice: vi.fn(), onPay: vi.fn(), onHold: vi.fn(), onClear: vi.fn(), onRecall: vi.fn() }
  const onCart = vi.fn<(cart: PosCart) => void>()
  show(<Till start={start} onCart={onCart} {...rights} {...told} />)
  return { ...told, cart: () => onCart.mock.lastCall?.[0] ?? start }
}
const edit = (code: string) => fireEvent.click(field(`pos-line-${code}`).querySelector('button')!)

test('quantities are typed as people write them, and an emptied one takes its line away', () => {
  const { cart } = open(cartOf(item('A'), item('B')))
  const quantities = () => cart().lines.map(line => line.qty)
  for (const typed of ['٠', '٠٫', '٠٫٥']) type('pos-qty-A', typed)
  expect(quantities()).toEqual([0.5, 1])
  type('pos-qty-A', '2.')
  expect(field('pos-qty-A').value).toBe('2.')
  fireEvent.click(screen.getAllByLabelText('Increase')[0])
  expect([field('pos-qty-A').value, ...quantities()]).toEqual(['3', 3, 1])
  type('pos-qty-A', '')
  expect(quantities()).toEqual([1])
  type('pos-qty-B', '0')
  fireEvent.blur(field('pos-qty-B'))
  expect(quantities()).toEqual([])
  expect(field('pos-pay').disabled).toBe(true)
})

test('a price is changed where its reason is asked for, and only by whoever may', () => {
  const { onPrice, cart } = open(cartOf(item('A')))
  edit('A')
  expect(field('pos-price-A').tagName).toBe('BUTTON')
  click('pos-price-A')
  expect(onPrice).toHaveBeenCalledExactlyOnceWith(cart().lines[0])
})

test('whoever may not change prices still gives discounts, which take off as many riyals as are typed', () => {
  const { cart } = open(cartOf(item('A')), { canPrice: false, maxDiscount: 10 })
  edit('A')
  expect(field('pos-price-A').readOnly).toBe(true)
  for (const typed of ['0', '0.', '2.5']) type('pos-disc-A', typed)
  expect(field('pos-disc-A').value).toBe('2.5')
  expect(field('pos-line-A').textContent).toContain('2.50 SAR')
  expect(field('pos-total').textContent).toContain('9.00')
  type('pos-inv-disc', '١')
  expect(field('pos-total').textContent).toContain('8.00')
  // What was typed is a percentage now.
  fireEvent.change(screen.getAllByLabelText('Discount type').at(-1)!, { target: { value: 'percent' } })
  expect(cart()).toMatchObject({ discount_type: 'percent', discount_value: 1 })
  expect(field('pos-cart').textContent).toContain('max \u206610%')
})

test('one editor is open at a time', () => {
  open(cartOf(item('A'), item('B')))
  edit('A')
  edit('B')
  expect(screen.queryByTestId('pos-edit-A')).toBeNull()
  edit('B')
  expect(screen.queryByTestId('pos-edit-B')).toBeNull()
})

test('each unit with a serial number stays one', () => {
  open(cartOf(item('A', 'serial')))
  const controls = field('pos-line-A').querySelectorAll('input, [aria-label]')
  expect([...controls].every(control => control.matches(':disabled'))).toBe(true)
})

test('the sale is paid by the button that names its total and its key', () => {
  const { onPay } = open(cartOf(item('A')))
  expect(field('pos-pay').textContent?.replace(/[\u2066-\u2069]/g, '')).toBe('Pay 11.50 SAR (F12)')
  click('pos-pay')
  expect(onPay).toHaveBeenCalledTimes(1)
  expect(field('pos-recall').textContent).toBe('Held2')
})
