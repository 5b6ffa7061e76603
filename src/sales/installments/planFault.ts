import type { FormValues } from '../../foundation/lists/crud/crudSpec'
import { toHalalas } from '../../foundation/tax/invoiceMaths'
import { isIsoDate } from '../../foundation/text/dates'
import { num, textOf } from '../../foundation/text/numbers'

const MOST_INSTALLMENTS = 120

export type PlanFault = 'customer' | 'total' | 'down' | 'count' | 'first_due'

/** The first thing that is wrong with a plan as it was entered. */
export function validateInstallmentPlan(plan: FormValues): PlanFault | null {
  const [total, down] = [toHalalas(plan.total), toHalalas(plan.down_payment)]
  const count = num(plan.count)
  if (!textOf(plan.customer_name).trim()) return 'customer'
  if (total <= 0) return 'total'
  if (down < 0 || down >= total) return 'down'
  if (count < 1 || count > MOST_INSTALLMENTS) return 'count'
  return isIsoDate(textOf(plan.first_due).slice(0, 10)) ? null : 'first_due'
}
