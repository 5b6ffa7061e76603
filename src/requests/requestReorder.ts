/*
 * Files a purchase request with finance for one stock item. The quantity is worked out once and
 * used for the amount, the item line and the message, so the three agree.
 */
import type { InventoryItem } from '../foundation/backend/schema'
import { tellSaved } from '../foundation/kit/notices/toasts'
import { reorderQtyOf } from '../foundation/stock'
import type { Translate } from '../foundation/text/language'
import { formatInt, num, roundCents } from '../foundation/text/numbers'
import type { Workspace } from '../foundation/workspace'
import { addRequest } from './internalRequests'

/** Asks finance to buy an item that runs low, up to twice its minimum. */
export async function requestReorder(
  item: InventoryItem,
  { acting, actorName }: Pick<Workspace, 'acting' | 'actorName'>,
  t: Translate,
): Promise<boolean> {
  const qty = reorderQtyOf(item)
  // Without an acting employee the request still goes out under the actor's name, with an empty
  // role and no employee id. A quantity of 8 at a cost of 3.1 gives an amount of 24.8; a missing
  // cost counts as 0.
  const filed = await addRequest({
    department: 'finance',
    type: 'purchase_request',
    requested_by_name: actorName,
    requested_by_role: acting?.job_title ?? '',
    employee_id: acting?.id ?? null,
    employee_name: actorName,
    amount: roundCents(qty * num(item.cost_price)),
    items: [{ description: item.name, qty, est_price: num(item.cost_price) }],
    // In no language: whoever decides reads it in his.
    details: item.code ? `${item.name} (${item.code})` : item.name,
    status: 'pending_dept',
  })
  // Null means that nothing was filed: no success is announced, and the caller gets false.
  if (filed) tellSaved(`${t('req_purchase')} (${formatInt(qty)} × ${item.name})`)
  return filed !== null
}
