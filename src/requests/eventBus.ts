import { messageOf } from '../foundation/forms/saveMessages'

type Handler<Payload> = (payload: Payload, type: string) => unknown

export type EventResult = { ok: true; value: unknown } | { ok: false; error: string }

/** Carries what happened to whoever listens, within this page. */
export interface EventBus<Payload> {
  /** Gives the function that removes the handler. */
  on: (type: string, handler: Handler<Payload>) => () => void
  /** Calls the handlers one after another. One that fails keeps no other from hearing of it. */
  emit: (type: string, payload: Payload) => Promise<EventResult[]>
  count: (type: string) => number
}

export function createEventBus<Payload = unknown>(): EventBus<Payload> {
  const handlers = new Map<string, Set<Handler<Payload>>>()
  return {
    on(type, handler) {
      if (typeof handler !== 'function') throw new Error('event_handler_must_be_function')
      const listening = handlers.get(type) ?? new Set()
      handlers.set(type, listening.add(handler))
      return () => {
        listening.delete(handler)
      }
    },
    async emit(type, payload) {
      const results: EventResult[] = []
      for (const handler of [...(handlers.get(type) ?? [])]) {
        try {
          results.push({ ok: true, value: await handler(payload, type) })
        } catch (error) {
          results.push({ ok: false, error: messageOf(error) })
        }
      }
      return results
    },
    count: type => handlers.get(type)?.size ?? 0,
  }
}
