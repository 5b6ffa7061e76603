import { createStore } from '../../foundation/store'

/**
 * What the server has against invoices in the operator's name by now (null until it is known), and whether he is asked for
 * his details.
 */
export const sellerStore = createStore<{ problem: string | null; asking: boolean }>({ problem: null, asking: false })

/** Takes a step that issues an invoice. Where details are missing that it needs, it asks for them instead. */
export const withSeller = (step: () => unknown) =>
  sellerStore.get().problem ? sellerStore.set({ asking: true }) : step()
