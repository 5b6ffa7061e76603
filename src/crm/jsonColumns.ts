import type { Figure } from '../foundation/backend/jsonColumns'

declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'sales_quotes.lines': { description: string; qty: Figure; price: Figure }[]
    'price_lists.items': { code: string; name: string; price: Figure }[]
    'crm_deals.interactions': { type: 'call' | 'email' | 'meeting'; note: string; date: string }[]
  }
}
