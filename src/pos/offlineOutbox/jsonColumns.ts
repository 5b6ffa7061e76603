import type { PosCart } from './cart'
import type { PosCheckoutPayload } from './posInvoice'
import type { ReceiptModel } from './receipt'
import type { PosCheckoutResult } from './syncOutbox'

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'pos_held.cart': PosCart
    'pos_sales.receipt': ReceiptModel
    'pos_checkout.p': PosCheckoutPayload
    pos_checkout: PosCheckoutResult
  }
}
