import { pagesOf } from '../foundation/backend/serverPages'
import type { MoneyList } from './jsonColumns'

interface MoneyQuestion {
  list: MoneyList
  store?: string
  /** Whose orders come first. */
  gateway?: string
}

/** The accepted orders behind a figure of their money, which add up to it. */
export const moneyOrders = pagesOf('ecom_money_page', ({ list, store, gateway }: MoneyQuestion) => ({
  p_list: list,
  p_store: store || null,
  p_gateway: gateway || null,
}))
