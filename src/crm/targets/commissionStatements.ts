import { supabase } from '../../foundation/backend/client'
import type { CommissionStatement } from '../../foundation/backend/schema'
import type { BadgeTone } from '../../foundation/kit/Badge'
import type { Bilingual } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'

export type CommissionStatus = CommissionStatement['status']

export const COMMISSION_STATUSES: Record<CommissionStatus, Bilingual & { tone: BadgeTone }> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'warn' },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'info' },
  paid: { ar: 'مصروف', en: 'Paid', tone: 'good' },
  cancelled: { ar: 'ملغى', en: 'Cancelled', tone: 'none' },
}

/** What the statements of a month come to, by how far they are. */
export function commissionTotals(statements: Pick<CommissionStatement, 'status' | 'amount'>[]) {
  const halalas = { draft: 0, approved: 0, paid: 0, cancelled: 0 }
  for (const { status, amount } of statements) halalas[status] += Math.round(num(amount) * 100)
  return { draft: halalas.draft / 100, approved: halalas.approved / 100, paid: halalas.paid / 100 }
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
