import type { Lang } from '../foundation/text/language'
import { consoleText } from './texts'

/** How long a company pays for at once. */
export const PLANS = ['monthly', 'yearly'] as const

/** A plan as people know it. Those of a payment provider are shown as they come. */
export function planName(lang: Lang, plan: string | null): string {
  const known = PLANS.find(one => one === plan)
  return known ? consoleText(lang, `plan_${known}`) : (plan ?? '')
}
