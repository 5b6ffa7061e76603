import { fromHalalas, toHalalas } from '../tax/invoiceMaths'
import { num } from '../text/numbers'

interface CreditQuestion {
  /** What the customer may owe; null or '' without a limit, and 0 is one. */
  limit: number | string | null | undefined
  outstanding?: number | string | null
  /** What is about to be promised; 0 asks only for what is left. */
  amount?: number | string | null
}

export interface CreditCheck {
  ok: boolean
  unlimited: boolean
  limit: number | null
  outstanding: number
  amount: number
  available: number | null
  over: number
}

/** Whether a customer's credit limit allows an amount beside what it owes, as the server checks it again. */
export function creditLimitCheck({ limit, outstanding = 0, amount = 0 }: CreditQuestion): CreditCheck {
  if (limit === null || limit === undefined || limit === '') {
    return {
      ok: true,
      unlimited: true,
      limit: null,
      available: null,
      over: 0,
      outstanding: num(outstanding),
      amount: num(amount),
    }
  }
  const [allowed, owed, wanted] = [limit, outstanding, amount].map(toHalalas)
  const available = Math.max(allowed - owed, 0)
  return {
    ok: wanted <= allowed - owed,
    unlimited: false,
    limit: fromHalalas(allowed),
    outstanding: fromHalalas(owed),
    amount: fromHalalas(wanted),
    available: fromHalalas(available),
    over: fromHalalas(Math.max(wanted - available, 0)),
  }
}
