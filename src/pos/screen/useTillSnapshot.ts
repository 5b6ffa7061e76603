import { useEffect, useEffectEvent } from 'react'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { buildTillSnapshot, saveTillSnapshot, setTillTenant } from '../offlineOutbox/tillSnapshot'
import type { OutboxState } from '../offlineOutbox/useOutbox'

const QUIET_MS = 1500

/**
 * Keeps what the till without a network sells from on this device. Writing down fifty thousand items takes a moment that a
 * scan would have to wait for, so it is done in a pause.
 */
export function useTillSnapshot(
  known: Parameters<typeof buildTillSnapshot>[0],
  /** Those of the outbox. What it brings in is no longer in stock, and the items hear of it a moment later. */
  { online, uploading, summary }: Pick<OutboxState, 'online' | 'uploading' | 'summary'>,
  busyWith: unknown,
): void {
  const { tenant, items, customers, shift, register, maxDiscount } = known
  const save = useEffectEvent(async () => {
    const { readAt } = sharedTables.inventory
    if (await saveTillSnapshot(buildTillSnapshot(known), readAt())) setTillTenant(tenant)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them begins the wait anew
  useEffect(() => {
    if (!online || uploading || !shift || !items?.length) return
    const waiting = setTimeout(save, QUIET_MS)
    return () => clearTimeout(waiting)
  }, [tenant, items, customers, shift?.id, register?.id, maxDiscount, online, uploading, summary.count, busyWith])
}
