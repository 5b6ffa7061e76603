import { num, roundCents } from '../../foundation/text/numbers'

/** Whose approval is asked for. */
export interface Approver {
  /** The owner and administrators. */
  unlimited?: boolean
  /** The departments that they approve for. */
  depts?: readonly string[]
}

interface ApprovalLimit {
  dept: string
  max_amount: number | string
}

/** The highest amount that somebody may approve; null for no ceiling, which one department without a limit gives. */
function approverLimit(approver: Approver | null | undefined, limits: readonly ApprovalLimit[]): number | null {
  if (!approver || approver.unlimited || !approver.depts?.length) return null
  const ceilings = approver.depts.map(dept => limits.find(limit => limit.dept === dept)?.max_amount)
  return ceilings.includes(undefined) ? null : Math.max(...ceilings.map(num))
}

export function checkApprovalLimit(
  amount: unknown,
  approver: Approver | null | undefined,
  limits: readonly ApprovalLimit[],
): { ok: boolean; limit: number | null; over?: number } {
  const limit = approverLimit(approver, limits)
  if (limit === null || num(amount) <= limit) return { ok: true, limit }
  return { ok: false, limit, over: roundCents(num(amount) - limit) }
}
