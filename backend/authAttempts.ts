import { setTimeout as wait } from 'node:timers/promises'
import { AuthRefusal } from './authRequests'

const ALLOWED = 10
const FORGET_AFTER_MS = 5 * 60_000

/** Wrong passwords of the last minutes, by e-mail address. */
const wrong = new WeakMap<object, Map<string, number>>()

/** Slows down whoever guesses passwords, then refuses. Counts before the check, so that guesses side by side gain nothing. */
export async function countAttempt(backend: object, email: string): Promise<() => void> {
  const counts = wrong.get(backend) ?? new Map<string, number>()
  wrong.set(backend, counts)
  const count = (counts.get(email) ?? 0) + 1
  if (count > ALLOWED) throw new AuthRefusal(429, 'over_request_rate_limit', 'Request rate limit reached')
  if (count === 1) setTimeout(() => counts.delete(email), FORGET_AFTER_MS).unref()
  counts.set(email, count)
  if (count > 3) await wait(count * 50)
  return () => counts.delete(email)
}
