import type { InventoryItem, StockTransfer } from '../../foundation/backend/schema'

export interface MovedStock {
  transfer: StockTransfer
  /** Null once the item was deleted. */
  item: InventoryItem | null
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'transfer_stock.p_transfer': Partial<StockTransfer>
    transfer_stock: MovedStock
    end_transfer: MovedStock
  }
}
