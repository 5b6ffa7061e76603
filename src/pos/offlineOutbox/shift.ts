import type { PosSale, PosShift } from '../../foundation/backend/schema'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { num, textOf } from '../../foundation/text/numbers'

type Amount = number | string | null | undefined

export interface ShiftSummary {
  /** Of sales. */
  count: number
  total: number
  vat: number
  cash: number
  card: number
  items: number
  /** In cash. */
  refunds: number
  /** What the drawer lacked of them, so that somebody put it in. Only the server knows what came first. */
  put_in?: number
  /** Of that, what was taken out again before the drawer was counted. Null where nobody said so. */
  taken_out?: number | null
  /** What the drawer should hold. */
  expected: number
  /** Null until it was counted, like the difference. */
  counted: number | null
  difference: number | null
  /** Of a sale. */
  avg: number
}

interface Till extends Pick<PosShift, 'id' | 'opening_cash'> {
  counted_cash?: Amount
  returns_total?: Amount
}
type Sold = Pick<PosSale, 'shift_id' | 'total' | 'vat_total' | 'cash_amount' | 'card_amount' | 'items_count'>

export function shiftSummary(
  shift: Till,
  sales: readonly Sold[] = [],
  returns: readonly { shift_id: string; cash_refund: Amount }[] = [],
): ShiftSummary {
  const sold = sales.filter(sale => sale.shift_id === shift.id)
  const sum = (amounts: Amount[]) => amounts.reduce((halalas: number, amount) => halalas + toHalalas(amount), 0)
  const total = sum(sold.map(sale => sale.total))
  const cash = sum(sold.map(sale => sale.cash_amount))
  const refunds =
    sum(returns.filter(row => row.shift_id === shift.id).map(row => row.cash_refund)) || toHalalas(shift.returns_total)
  const expected = fromHalalas(toHalalas(shift.opening_cash) + cash - refunds)
  return {
    count: sold.length,
    total: fromHalalas(total),
    vat: fromHalalas(sum(sold.map(sale => sale.vat_total))),
    cash: fromHalalas(cash),
    card: fromHalalas(sum(sold.map(sale => sale.card_amount))),
    items: sold.reduce((items, sale) => items + num(sale.items_count), 0),
    refunds: fromHalalas(refunds),
    expected,
    ...drawerCount(expected, shift.counted_cash),
    avg: sold.length > 0 ? fromHalalas(Math.round(total / sold.length)) : 0,
  }
}

/** What was counted in a drawer beside what it should hold. */
export function drawerCount(expected: number, countedCash: Amount): Pick<ShiftSummary, 'counted' | 'difference'> {
  if (textOf(countedCash) === '') return { counted: null, difference: null }
  const counted = toHalalas(countedCash)
  return { counted: fromHalalas(counted), difference: fromHalalas(counted - toHalalas(expected)) }
}

/** Why a shift can't be opened. */
export function openShiftError(
  openingCash: number | string,
  shifts: readonly Pick<PosShift, 'status' | 'cashier_name' | 'register_name'>[],
  cashier: string,
  register: string,
): 'amount' | 'already_open' | undefined {
  const amount = Number(openingCash)
  if (amount < 0 || !Number.isFinite(amount)) return 'amount'
  const isOpen = shifts.some(
    ({ status, cashier_name, register_name }) =>
      status === 'open' && cashier_name === cashier && register_name === register,
  )
  return isOpen ? 'already_open' : undefined
}
