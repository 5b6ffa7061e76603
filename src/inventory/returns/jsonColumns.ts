import type { InventoryItem, PurchaseReturn } from '../../foundation/backend/schema'

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'save_purchase_return.p_return': Record<string, unknown>
    /** The goods that left the stock. */
    complete_purchase_return: { returned: PurchaseReturn; items: InventoryItem[] }
  }
}
