import { num } from '../foundation/text/numbers'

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

const halalas = (value: unknown): number => Math.round(num(value) * 100)

/** Whether a customer's credit limit allows an amount beside what it owes, as the server checks it again. */
export function creditLimitCheck({ limit, outstanding = 0, amount = 0 }: CreditQuestion): CreditCheck {
  if (limit === null || limit === undefined || limit === '') {
    return {
      ...{ ok: true, unlimited: true, limit: null, available: null, over: 0 },
      ...{ outstanding: num(outstanding), amount: num(amount) },
    }
  }
  const [allowed, owed, wanted] = [limit, outstanding, amount].map(halalas)
  const available = Math.max(allowed - owed, 0)
  return {
    ...{ ok: wanted <= allowed - owed, unlimited: false, limit: allowed / 100 },
    ...{ outstanding: owed / 100, amount: wanted / 100 },
    ...{ available: available / 100, over: Math.max(wanted - available, 0) / 100 },
  }
}
