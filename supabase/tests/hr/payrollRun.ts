import type { PayrollRun } from '../../../src/foundation/backend/schema'
import {
  type PayrollMonth,
  payrollLine,
  payrollWorkLines,
  type TypedShares,
} from '../../../src/hr/payroll/payrollLines'
import type { User } from '../../callers'

interface Approval {
  id?: string
  /** Whether social insurance is taken, with the shares that were typed, by employee. */
  shares?: Record<string, TypedShares> | false
  late?: boolean
  accepted?: string[]
}

let runs = 0

/** A month as the page reads it. */
export async function monthOf(user: User, month: string): Promise<PayrollMonth> {
  const [{ answer }] = await user.query<{ answer: PayrollMonth }>('select payroll_month($1) as answer', [month])
  return answer
}

/** The run that the page makes of it. */
export function runOf(
  month: string,
  read: PayrollMonth,
  { id = `run ${++runs}`, shares = false, late = false }: Approval = {},
) {
  const lines = payrollWorkLines(read, late)
  const details = lines.map(line => payrollLine(line, shares ? (shares[line.emp.id] ?? {}) : null))
  return { id, month, gosi_deducted: Boolean(shares), late_deducted: late, details }
}

export const approve = async (user: User, run: ReturnType<typeof runOf>, accepted: string[] = []) =>
  (await user.query<PayrollRun>('select * from approve_payroll($1, $2)', [run, accepted]))[0]

/** Opens a month and approves it. */
export const payMonth = async (user: User, month: string, options: Approval = {}) =>
  approve(user, runOf(month, await monthOf(user, month), options), options.accepted)

/** Takes a departmental request for an advance to its last approval, with which it is paid. */
export async function payAdvance(owner: User, id: string) {
  await owner.query("select decide_request_by_dept($1, true, 'Owner')", [id])
  await owner.query("select decide_request($1, true, 'Owner')", [id])
}
