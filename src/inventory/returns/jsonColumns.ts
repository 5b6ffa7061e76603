import type { InventoryItem, PurchaseBill, PurchaseReturn } from '../../foundation/backend/schema'

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    /** Bills by what they are found by. */
    find_bills: Pick<PurchaseBill, 'number' | 'po_number' | 'supplier_name'>[]
    returnable_goods: Pick<PurchaseReturn, 'supplier_name' | 'lines'>
    'save_purchase_return.p_return': Record<string, unknown>
    /** The goods that left the stock. */
    complete_purchase_return: { returned: PurchaseReturn; items: InventoryItem[] }
    /** The goods that came back, and what makes up for a return of a closed period. */
    take_back_purchase_return: { returned: PurchaseReturn; reversal: PurchaseReturn | null; items: InventoryItem[] }
  }
}
