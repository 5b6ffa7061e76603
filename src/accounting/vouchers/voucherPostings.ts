import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { CashVoucher, NewRow } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { tellFailure } from '../../foundation/forms/saveMessages'

const { cash_vouchers, cashbox } = sharedTables

export interface NewVoucher extends NewRow<'cash_vouchers'> {
  /** What the supplier held, where a refund settles all of it at another exchange rate. */
  settles?: number | null
}

/**
 * Issues a voucher with all that it stands for: its money, and the payment to a supplier or the expense. Null when nothing
 * was saved, which the user was told.
 */
export const issueVoucher = ({ settles, ...voucher }: NewVoucher): Promise<CashVoucher | null> =>
  cash_vouchers.actions.insertRow(voucher, async row => {
    const { data, error } = await supabase.rpc('issue_voucher', { p_voucher: { ...row, settles } })
    if (error) throw error
    cashbox.actions.takeRows([data.movement])
    return data.voucher
  })

/** Takes back all that a voucher made. False when it stands as it was, which the user was told. */
export async function voidVoucher(id: string, reason: string): Promise<boolean> {
  const { data, error } = await untilAnswered(() => supabase.rpc('void_voucher', { p_id: id, p_reason: reason }))
  if (error) {
    tellFailure(error)
    return false
  }
  cashbox.actions.takeRows([data.movement])
  cash_vouchers.actions.takeRows([data.voucher])
  return true
}
