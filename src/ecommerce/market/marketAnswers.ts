// What the providers of market rates answer. Prices of gold follow from it, so that whatever looks odd is no answer at all.

const isRate = (value: unknown): value is number => typeof value === 'number' && value > 0 && value < 1e9

const fieldsOf = (answer: unknown): Record<string, unknown> => (answer instanceof Object ? { ...answer } : {})

/** What an ounce costs in dollars; null unless the answer says so, of this very metal. */
export function ounceOf(metal: 'XAU' | 'XAG', answer: unknown): number | null {
  const { symbol, price, currency = 'USD' } = fieldsOf(answer)
  return symbol === metal && currency === 'USD' && isRate(price) ? price : null
}

/** What a dollar is worth, as "USD_SAR" and so on; null without the riyal. */
export function dollarRatesOf(answer: unknown): Record<string, number> | null {
  const { result, base_code, rates } = fieldsOf(answer)
  if (result !== 'success' || base_code !== 'USD') return null
  const known: [string, number][] = []
  for (const [code, rate] of Object.entries(fieldsOf(rates))) {
    if (/^[A-Z]{3}$/.test(code) && isRate(rate)) known.push([`USD_${code}`, rate])
  }
  const byCode = Object.fromEntries(known)
  return byCode.USD_SAR ? byCode : null
}
