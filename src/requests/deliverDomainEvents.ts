import type { DomainEvent } from '../foundation/backend/schema'
import type { EventBus } from './eventBus'

type Delivered = Pick<DomainEvent, 'id' | 'event_type' | 'entity_id' | 'payload' | 'processed_at'>

/** Tells the page's modules what the server noted. What one of them failed on is offered to all of them again. */
export async function deliverDomainEvents<Event extends Delivered>(
  events: readonly Event[],
  // Listeners take what they know of a payload.
  bus: Pick<EventBus<never>, 'count' | 'emit'>,
  markProcessed: (event: Event) => Promise<unknown>,
): Promise<{ delivered: number; failed: number; skipped: number }> {
  const report = { delivered: 0, failed: 0, skipped: 0 }
  for (const event of events) {
    if (event.processed_at) continue
    if (bus.count(event.event_type) === 0) {
      report.skipped++
      continue
    }
    const payload = { id: event.id, ...event.payload, entity_id: event.entity_id }
    const results = await bus.emit(event.event_type, payload as never)
    if (results.every(({ ok }) => ok)) {
      await markProcessed(event)
      report.delivered++
    } else report.failed++
  }
  return report
}
