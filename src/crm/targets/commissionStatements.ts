import { supabase } from '../../foundation/backend/client'
import type { CommissionStatement } from '../../foundation/backend/schema'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'

export type CommissionStatus = CommissionStatement['status']

/** What the statements of a month come to, by how far they are. */
export function commissionTotals(statements: Pick<CommissionStatement, 'status' | 'amount'>[]) {
  const halalas = { draft: 0, approved: 0, paid: 0, cancelled: 0 }
  for (const { status, amount } of statements) halalas[status] += toHalalas(amount)
  const { draft, approved, paid } = halalas
  return { draft: fromHalalas(draft), approved: fromHalalas(approved), paid: fromHalalas(paid) }
}

/** Drafts the statements that a month lacks, and gives them. */
export async function draftCommissions(period: string, by: string): Promise<CommissionStatement[]> {
  const { data, error } = await supabase.rpc('draft_commissions', { p_period: period, p_by: by })
  if (error) throw error
  return data
}

/** Approves a statement, marks it paid or cancels it; refused when somebody else was first. */
export async function decideCommission(id: string, status: CommissionStatus, by: string): Promise<CommissionStatement> {
  const { data, error } = await supabase.rpc('decide_commission', { p_id: id, p_status: status, p_by: by })
  if (error) throw error
  return data
}
