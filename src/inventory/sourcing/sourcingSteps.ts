import { supabase } from '../../foundation/backend/client'
import type { PurchaseRequisition, Rfq, RfqQuote } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { showToast, tellSaved } from '../../foundation/kit/notices/toasts'
import { storedLang } from '../../foundation/text/language'
import { sourcingText } from './texts'

const { purchase_requisitions, rfqs, rfq_quotes } = sharedTables

export type NewRequisition = Pick<
  PurchaseRequisition,
  'id' | 'requester_name' | 'department' | 'lines' | 'branch_id' | 'warehouse_id'
>
export type NewQuote = Pick<
  RfqQuote,
  'id' | 'rfq_id' | 'supplier_id' | 'supplier_name' | 'lines' | 'delivery_days' | 'total'
>

/**
 * The steps from a need to its order. The server takes each of them once; the tables show at once what changed. All
 * answer null when nothing was done, which the user was told.
 */
export const sourcingSteps = {
  // The server gives the number.
  saveRequisition: (requisition: NewRequisition): Promise<PurchaseRequisition | null> =>
    purchase_requisitions.actions.insertRow({ ...requisition, number: '', status: 'draft' }, async row => {
      const { data, error } = await supabase.rpc('save_requisition', { p_requisition: row })
      if (error) throw error
      return data
    }),

  async approveRequisition({ id }: PurchaseRequisition): Promise<PurchaseRequisition | null> {
    const approved = await purchase_requisitions.actions.changeRow(async () => {
      const { data, error } = await supabase.rpc('approve_requisition', { p_id: id })
      if (error) throw error
      return data
    })
    if (approved) tellSaved(approved.number)
    return approved
  },

  deleteRequisition: ({ id }: PurchaseRequisition): Promise<boolean> =>
    purchase_requisitions.actions.deleteRow(id, async () => {
      const { error } = await supabase.rpc('delete_requisition', { p_id: id })
      if (error) throw error
    }),

  createRfq: ({ id }: PurchaseRequisition): Promise<PurchaseRequisition | null> =>
    purchase_requisitions.actions.changeRow(async () => {
      const { data, error } = await supabase.rpc('request_quotes', { p_requisition: id })
      if (error) throw error
      rfqs.actions.takeRows([data.rfq])
      tellSaved(data.rfq.number)
      return data.requisition
    }),

  saveQuote: (quote: NewQuote): Promise<RfqQuote | null> =>
    rfq_quotes.actions.insertRow(quote, async row => {
      const { data, error } = await supabase.rpc('save_supplier_quote', { p_quote: row })
      if (error) throw error
      return data
    }),

  async awardQuote({ id }: RfqQuote): Promise<Rfq | null> {
    const awarded = await rfqs.actions.changeRow(async () => {
      const { data, error } = await supabase.rpc('award_quote', { p_quote: id })
      if (error) throw error
      purchase_requisitions.actions.takeRows([data.requisition])
      return data.rfq
    })
    if (awarded) showToast(`✅ ${sourcingText(storedLang(), 'order_created')}`, 'success')
    return awarded
  },
}

export type SourcingSteps = typeof sourcingSteps
