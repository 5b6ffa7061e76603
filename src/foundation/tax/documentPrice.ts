import { amountText, num, roundCents } from '../text/numbers'
import { FUNCTIONAL_CURRENCY, type FxFormState } from './currency'

/** What an item of so many riyals costs in the currency of a document; in riyals while that has no rate yet. */
export function documentPrice(riyals: number | string | null | undefined, fx: FxFormState): number {
  const rate = fx.currency === FUNCTIONAL_CURRENCY ? 1 : num(amountText(fx.rate))
  return rate > 0 && rate !== 1 ? roundCents(num(riyals) / rate) : num(riyals)
}
