import type { Tables } from '../../foundation/backend/schema'

export type MarketRate = Tables['ecom_market_latest']
export type MarketStatus = Tables['ecom_market_status']

/** Whether a provider's latest answer was none. */
export const isFailing = ({ last_error, last_error_at, last_ok_at }: MarketStatus): boolean =>
  Boolean(last_error) && (!last_ok_at || (last_error_at ?? '') > last_ok_at)

/** Whether a provider that fails says nothing at all, in the words of the edge function. */
export const isSilent = ({ last_error }: MarketStatus): boolean =>
  last_error === 'no answer' || last_error === 'unreachable'

/** What most companies here pay in, in the order in which they look for it. */
const USUAL = ['USD', 'EUR', 'AED', 'KWD', 'BHD', 'QAR', 'OMR', 'GBP', 'EGP', 'JOD', 'CNY', 'INR']

/** The currencies that have a rate, those of the company's stores first. */
export function ratedCurrencies(rates: readonly Pick<MarketRate, 'symbol'>[], ofStores: readonly string[]): string[] {
  const codes = rates.flatMap(({ symbol }) => (symbol.startsWith('USD_') ? [symbol.slice(4)] : []))
  const rated = new Set(codes.filter(code => code !== 'SAR'))
  return [...new Set([...ofStores, ...USUAL, ...rated])].filter(code => rated.has(code))
}
