import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { PayrollRun } from '../../foundation/backend/schema'
import { tellFailure } from '../../foundation/forms/saveMessages'
import type { Doubt } from './ApprovalQuestion'

/** What the page sends of a run; the server works out what its lines come to. */
type NewRun = Pick<PayrollRun, 'id' | 'month' | 'gosi_deducted' | 'late_deducted' | 'details' | 'approved_by'>

/** True once it is approved. `accepted` names what the user was asked about. */
export async function approvePayroll(run: NewRun, accepted: Doubt['code'][]): Promise<boolean> {
  const { error } = await untilAnswered(() => supabase.rpc('approve_payroll', { p_run: run, p_accepted: accepted }))
  if (error) tellFailure(error)
  return !error
}

export async function takeBackPayroll(id: string): Promise<boolean> {
  const { error } = await untilAnswered(() => supabase.rpc('take_back_payroll', { p_id: id }))
  if (error) tellFailure(error)
  return !error
}
