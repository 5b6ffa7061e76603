import { sharedTables } from '../../foundation/backend/sharedTables'
import { A_WHILE_MS } from '../../foundation/backend/useFresh'

/** No customer waits longer for a price. */
const LONGEST_WAIT_MS = 1500

const { inventory } = sharedTables
/** When those were read that no answer renewed in time: nobody waits for them again. */
let givenUp = 0

/** Whether somebody can have changed a price since the items were read, and the server can be asked. */
export function areItemsOld(): boolean {
  const readAt = inventory.readAt()
  return navigator.onLine && readAt > 0 && readAt !== givenUp && Date.now() - readAt > A_WHILE_MS
}

/** An item with its price of now, or as it is known where no answer comes in time. */
export async function itemOfNow<Item extends { id: string }>(item: Item) {
  const before = inventory.readAt()
  await Promise.race([inventory.renew(0), new Promise(resolve => setTimeout(resolve, LONGEST_WAIT_MS))])
  if (inventory.readAt() === before) givenUp = before
  return inventory.state.get().rows.find(({ id }) => id === item.id) ?? item
}
