/**
 * Who tells what gold, silver and currencies cost. The edge function asks them, and the page links to them, which is what
 * the one for currencies wants in return.
 */
export const MARKET_PROVIDERS = {
  metals: { id: 'gold-api.com', site: 'https://gold-api.com' },
  currencies: { id: 'exchangerate-api.com', site: 'https://www.exchangerate-api.com' },
} as const

export type MarketKind = keyof typeof MARKET_PROVIDERS
