import { useRef } from 'react'
import { supabase } from '../backend/client'
import { isNotEnabled } from '../backend/notEnabled'
import type { InventoryItem } from '../backend/schema'
import { tellFailure } from '../forms/saveMessages'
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
    // Labels with the number that an item had before are on its goods still.
    const { data: former, error } = await supabase.rpc('former_barcodes')
    if (error && !isNotEnabled(error)) {
      tellFailure(error)
      return 0
    }
    const free = newStoreEan13s([...allItems.map(({ barcode }) => barcode), ...(former ?? []), ...tried.current])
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
