import { supabase } from '../../foundation/backend/client'
import type { CashboxMovement, CashVoucher, NewRow } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { failureReason } from '../../foundation/kit/saveMessages'
import { showToast } from '../../foundation/kit/toasts'

const { cash_vouchers, cashbox } = sharedTables

function show(movement: CashboxMovement) {
  // The user may have gone on to another company.
  if (movement.tenant_id === tenantContext.get().id) cashbox.actions.takeRows([movement])
}

/**
 * Issues a voucher with all that it stands for: its money, and the payment to a supplier or the expense. Null when nothing
 * was saved, which the user was told.
 */
export const issueVoucher = (voucher: NewRow<'cash_vouchers'>): Promise<CashVoucher | null> =>
  cash_vouchers.actions.insertRow(voucher, async row => {
    const { data, error } = await supabase.rpc('issue_voucher', { p_voucher: row })
    if (error) throw error
    show(data.movement)
    return data.voucher
  })

/** Takes back all that a voucher made. False when it stands as it was, which the user was told. */
export async function voidVoucher(id: string, reason: string): Promise<boolean> {
  const { data, error } = await supabase.rpc('void_voucher', { p_id: id, p_reason: reason })
  if (error) {
    showToast(`⚠️ ${failureReason(error)}`)
    return false
  }
  show(data.movement)
  if (data.voucher.tenant_id === tenantContext.get().id) cash_vouchers.actions.takeRows([data.voucher])
  return true
}
