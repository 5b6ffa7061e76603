import type { AttendanceRecord, Employee, HrRequest, PayrollItem } from '../../foundation/backend/schema'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { num } from '../../foundation/text/numbers'
import { allowancesTotal } from '../allowances'

/** Money that somebody asked for, was awarded or fined, whichever way it came about. */
export interface MoneyEntry extends Pick<HrRequest, 'id' | 'amount' | 'created_at' | 'details'> {
  type: 'advance' | 'bonus' | 'penalty'
  source: PayrollItem['source']
  status: HrRequest['status'] | 'pending'
  date: string
  /** Of an advance: what pay has yet to recover. */
  left?: number
  /** Who awarded it or fined him. */
  signed_by: string | null
}

export interface EmployeeProfileRows {
  /** The newest first. */
  money: MoneyEntry[]
  /** The latest of his days, the newest first. */
  days: Pick<AttendanceRecord, 'date' | 'status'>[]
}

/** Whether an entry came to nothing. */
const isRejected = ({ status }: MoneyEntry) => status === 'rejected' || status === 'rejected_with_reason'

/** What an employee earns each month, what is left of his advances, and what he was awarded and fined so far. */
export function payStatement(employee: Employee, money: readonly MoneyEntry[]) {
  const ledger = money.filter(entry => !isRejected(entry))
  const sumOf = (type: MoneyEntry['type']) =>
    fromHalalas(
      ledger.reduce((sum, entry) => sum + (entry.type === type ? toHalalas(entry.left ?? entry.amount) : 0), 0),
    )
  const allowances = allowancesTotal(employee)
  return {
    salary: num(employee.salary),
    allowances,
    gross: num(employee.salary) + allowances,
    advances: sumOf('advance'),
    bonuses: sumOf('bonus'),
    penalties: sumOf('penalty'),
    ledger,
  }
}

export type PayStatement = ReturnType<typeof payStatement>

/** Whether somebody approved it. */
export const isApproved = (status: MoneyEntry['status']): boolean =>
  status === 'approved' || status === 'approved_and_active' || status === 'settled'
