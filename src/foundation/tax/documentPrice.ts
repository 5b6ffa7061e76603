import { amountText, num, roundCents } from '../text/numbers'
import { emptyFxState, FUNCTIONAL_CURRENCY, type FxFormState } from './currency'

const rateOf = ({ currency, rate }: FxFormState): number =>
  currency === FUNCTIONAL_CURRENCY ? 1 : num(amountText(rate))

/** What a price, in riyals or as it was agreed, is in the currency of a document; the same while that has no rate yet. */
export function documentPrice(
  price: number | string | null | undefined,
  fx: FxFormState,
  agreedIn: FxFormState = emptyFxState(),
): number {
  const rate = rateOf(fx) / rateOf(agreedIn)
  return rate > 0 && rate !== 1 && Number.isFinite(rate) ? roundCents(num(price) / rate) : num(price)
}
