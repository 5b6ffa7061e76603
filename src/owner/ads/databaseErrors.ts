import { failureReason, messageOf } from '../../foundation/forms/saveMessages'
import { storedLang } from '../../foundation/text/language'
import { studioText } from './texts'

const REFUSALS = [
  [/style_size|style_check|pg_column_size/, 'too_large'],
  [/offer_cards_(old_)?price_check/, 'negative_price'],
  [/offer_cards_(width|height)_check/, 'wrong_size'],
  [/offer_cards_link_check|ads_link_check/, 'not_https'],
  [/row-level security|permission denied|not_authorized/i, 'not_permitted'],
] as const

/** Why the database didn't take a design. */
export function ownerDbErrorText(error: unknown, lang = storedLang()): string {
  const message = messageOf(error)
  const refusal = REFUSALS.find(([words]) => words.test(message))
  return refusal ? studioText(lang, refusal[1]) : failureReason(error, lang)
}
