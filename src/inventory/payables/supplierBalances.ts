import { roundMoney } from '../../foundation/text/numbers'
import { plain } from '../../foundation/text/textSearch'
import type { SupplierBalance } from '../jsonColumns'

export type BalanceSide = 'owed' | 'prepaid' | 'zero'

/** Whether the company owes the supplier, or the supplier holds an advance. */
export const sideOf = ({ closing }: Pick<SupplierBalance, 'closing'>): BalanceSide =>
  closing > 0.009 ? 'owed' : closing < -0.009 ? 'prepaid' : 'zero'

interface BalanceFilter {
  side?: BalanceSide | 'all'
  q?: string
  /** Leaves out who has neither a balance nor a movement in the period. */
  hideEmpty?: boolean
  /** The smallest balance, on either side. */
  min?: number
}

export function filterSupplierBalances(
  rows: SupplierBalance[],
  { side = 'all', q = '', hideEmpty = true, min = 0 }: BalanceFilter,
): SupplierBalance[] {
  const sought = plain(q.trim().replace(/\s+/g, ' '))
  return rows.filter(row => {
    const own = sideOf(row)
    return (
      (side === 'all' || side === own) &&
      plain(row.supplier.replace(/\s+/g, ' ')).includes(sought) &&
      (!hideEmpty || own !== 'zero' || row.moves > 0) &&
      Math.abs(row.closing) >= min
    )
  })
}

const closingOf = (rows: SupplierBalance[]) => roundMoney(rows.reduce((sum, { closing }) => sum + closing, 0))

export function supplierBalanceTotals(rows: SupplierBalance[]) {
  const owed = rows.filter(row => sideOf(row) === 'owed')
  const prepaid = rows.filter(row => sideOf(row) === 'prepaid')
  return {
    owed,
    prepaid,
    closing: closingOf(rows),
    owedTotal: closingOf(owed),
    prepaidTotal: closingOf(prepaid),
  }
}
