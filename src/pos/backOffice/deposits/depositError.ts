import type { FormValues } from '../../../foundation/lists/crud/crudSpec'
import { num } from '../../../foundation/text/numbers'

/** What is wrong with a deposit that somebody enters; null when nothing is. */
export function depositError({ register_id, amount, for_date }: FormValues): 'register' | 'amount' | 'date' | null {
  if (!register_id) return 'register'
  if (num(amount) <= 0) return 'amount'
  return for_date ? null : 'date'
}

/** Less than half a halala isn't due. */
export const isDue = (balance: number | null): boolean => num(balance) > 0.005

/** Whether a register still has cash for the bank. What its drawer only lacked when it was counted, nobody can bring. */
export const holdsCash = ({ balance, difference }: Record<'balance' | 'difference', number | null>): boolean =>
  isDue(balance) && isDue(Math.abs(num(balance) + num(difference)))
