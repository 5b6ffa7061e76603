import { useRef } from 'react'
import type { InventoryItem } from '../backend/schema'
import { newStoreEan13s } from './barcodes'

/** Gives items barcodes of this store's own, and answers how many of them were saved. */
export function useNewBarcodes(
  allItems: readonly InventoryItem[],
  /** True when the item has its code. Whoever saves it tells what failed. */
  save: (itemId: string, code: string) => Promise<boolean>,
): (itemIds: string[]) => Promise<number> {
  /** Another item can have one that wasn't saved. */
  const tried = useRef<string[]>([])

  return async itemIds => {
    const free = newStoreEan13s([...allItems.map(({ barcode }) => barcode), ...tried.current])
    let saved = 0
    for (const id of itemIds) {
      const code = free.next().value
      if (!code) break
      tried.current.push(code)
      if (await save(id, code)) saved++
    }
    return saved
  }
}
