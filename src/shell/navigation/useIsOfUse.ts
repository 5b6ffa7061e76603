import { useHasJewelry } from '../../ecommerce/storeTables'
import type { ViewTab } from '../../foundation/access/tabs'

/** Which tabs the company has a use for. That takes reading its stores, once somebody looks for tabs. */
export function useIsOfUse(looks: boolean): (tab: Pick<ViewTab, 'view' | 'key'>) => boolean {
  const hasJewelry = useHasJewelry(looks)
  return ({ view, key }) => hasJewelry || view !== 'ecom' || key !== 'gold'
}
