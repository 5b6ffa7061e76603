import type { PlacedAd } from '../../foundation/backend/schema'
import { todayISO } from '../../foundation/text/dates'

/** Whether customers see an ad today, as `public_ads` has it, or why they don't. */
export function adState({ active, starts_on, ends_on }: Pick<PlacedAd, 'active' | 'starts_on' | 'ends_on'>) {
  const today = todayISO()
  if (!active) return 'hidden'
  if (ends_on && ends_on < today) return 'ended'
  return starts_on && starts_on > today ? 'not_yet' : 'visible'
}
