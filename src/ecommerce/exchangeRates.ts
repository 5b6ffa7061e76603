import { num } from '../foundation/text/numbers'

/** How long ago rates were fetched. */
export function rateAge(
  fetched: string | number | null | undefined,
  now = Date.now(),
): 'fresh' | 'ok' | 'stale' | null {
  if (!fetched) return null
  const minutes = (now - new Date(fetched).getTime()) / 60_000
  if (minutes < 15) return 'fresh'
  return minutes < 180 ? 'ok' : 'stale'
}

/** How much of a currency one unit of another is worth, through the dollar. The rates are named "USD_SAR" and so on. */
export function crossRate(rates: Record<string, unknown>, from: string, to: string): number | null {
  const perDollar = (code: string) => (code === 'USD' ? 1 : num(rates[`USD_${code}`]))
  return perDollar(from) > 0 && perDollar(to) > 0 ? perDollar(to) / perDollar(from) : null
}

/** A rate to four decimals. Pounds of Lebanon and the like are worth less than these can tell. */
export const rateText = (rate: number): string => (rate < 0.001 ? rate.toPrecision(2) : rate.toFixed(4))
