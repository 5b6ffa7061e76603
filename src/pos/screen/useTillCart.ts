import { useState } from 'react'
import {
  addCartLine,
  emptyCart,
  type PosCart,
  type PosCartLine,
  type SaleItem,
  setCartLineQty,
  updateCartLine,
} from '../offlineOutbox/cart'

interface CartState {
  cart: PosCart
  /** The line that was added or increased last. */
  lastId: string
  selectedId: string
}

const startWith = (cart: PosCart): CartState => ({ cart, lastId: '', selectedId: '' })

/** The cart of a till, and which of its lines the cashier means. */
export function useTillCart() {
  const [state, setState] = useState(() => startWith(emptyCart()))
  const { cart, lastId, selectedId } = state
  // What was scanned while something else ran is in the cart by now.
  const change = (by: (cart: PosCart) => PosCart) => setState(now => ({ ...now, cart: by(now.cart) }))

  return {
    cart,
    lastId,
    selectedId,
    /** What "this line" is: the selected one, else the one added last. */
    line: [selectedId, lastId].map(id => cart.lines.find(line => line.id === id)).find(Boolean) ?? cart.lines.at(-1),
    /** Adds an item; one with a serial number also names its unit. */
    add(item: SaleItem, qty = 1, unit?: Pick<PosCartLine, 'serial_no' | 'serial_id'>) {
      setState(now => {
        const added = addCartLine(now.cart, item, qty)
        const id = added.lines.find(line => !now.cart.lines.includes(line))?.id ?? ''
        return { cart: unit ? updateCartLine(added, id, unit) : added, lastId: id, selectedId: id }
      })
    },
    select: (id: string) => setState(now => ({ ...now, selectedId: id })),
    setQty: ({ id }: PosCartLine, qty: number) => change(now => setCartLineQty(now, id, qty)),
    update: ({ id }: PosCartLine, patch: Partial<PosCartLine>) => change(now => updateCartLine(now, id, patch)),
    merge: (patch: Partial<PosCart>) => change(now => ({ ...now, ...patch })),
    /** Goes on with another cart, or an empty one. */
    start: (next = emptyCart()) => setState(startWith(next)),
  }
}
