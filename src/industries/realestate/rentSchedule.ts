import type { Lease, LeaseInstalment } from '../../foundation/backend/schema'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { VAT_FRACTION } from '../../foundation/tax/vatRate'
import { addMonths, isIsoDate } from '../../foundation/text/dates'

/** How many months each payment covers. */
export const LEASE_FREQUENCIES: Record<Lease['frequency'], number> = {
  monthly: 1,
  quarterly: 3,
  semiannual: 6,
  annual: 12,
}

/** How many payments a term has; 0 when it doesn't divide into whole ones. */
export function leaseInstalmentCount(months: number, frequency: Lease['frequency']): number {
  const count = months / LEASE_FREQUENCIES[frequency]
  return Number.isInteger(count) ? count : 0
}

export interface RentTerms extends Pick<Lease, 'start_date' | 'months' | 'monthly_rent' | 'frequency'> {
  vat_applies?: boolean
}

type Instalment = Pick<LeaseInstalment, 'seq' | 'due_date' | 'amount' | 'vat' | 'total' | 'paid_amount'>

/**
 * The payments of a lease as the server will store them (create_lease). They come to the rent of the whole term: the last
 * one takes what rounding leaves. Each is due on the day of the month on which the lease began, or that month's last.
 */
export function rentSchedule({ start_date, months, monthly_rent, frequency, vat_applies }: RentTerms): Instalment[] {
  const count = leaseInstalmentCount(months, frequency)
  if (count <= 0 || !isIsoDate(start_date)) return []
  const step = LEASE_FREQUENCIES[frequency]
  const each = toHalalas(monthly_rent * step)
  const last = toHalalas(monthly_rent * months) - each * (count - 1)
  return Array.from({ length: count }, (_, at) => {
    const amount = at < count - 1 ? each : last
    const vat = vat_applies ? toHalalas(fromHalalas(amount) * VAT_FRACTION) : 0
    return {
      seq: at + 1,
      due_date: addMonths(start_date, at * step) ?? start_date,
      amount: fromHalalas(amount),
      vat: fromHalalas(vat),
      total: fromHalalas(amount + vat),
      paid_amount: 0,
    }
  })
}
