import { supabase } from '../../foundation/backend/client'
import type { Customer, Lead } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'

/**
 * Makes a customer of a lead, unless the company has that customer: then the lead stays as it is, until it is linked to
 * them. Sent again, it gives what came of it before.
 */
export async function convertLead({ id }: Lead, known?: Customer): Promise<{ lead: Lead; customer: Customer }> {
  const { data, error } = await supabase.rpc('convert_lead', { p_id: id, p_customer: known?.id ?? null })
  if (error) throw error
  sharedTables.customers.actions.takeRows([data.customer])
  return data
}
