import { supabase } from '../../foundation/backend/client'
import { createTableSource } from '../../foundation/backend/tableSource'
import { findTyped } from '../../foundation/forms/typingPause'
import { namesApart } from '../../foundation/records/namesakes'
import type { CampaignLead } from '../jsonColumns'

// What a campaign's page writes. It reads all of it in one answer, so that none of these tables is held.

export const splitRecords = createTableSource('marketing_campaign_channels').actions
export const taskRecords = createTableSource('marketing_tasks').actions
export const requestRecords = createTableSource('marketing_spend_requests').actions
export const leadRecords = createTableSource('crm_leads').actions

/** What leads are called, by their ids: by their company, and those of one company by their contact too. */
export const leadNames = (leads: readonly CampaignLead[]) =>
  namesApart(
    leads.map(({ id, company, name }) =>
      company?.trim() ? { id, name: company.trim(), mark: name } : { id, name, mark: null },
    ),
  )

/** The latest leads without a campaign whose name holds the text. */
export async function findLeads(text: string, signal: AbortSignal) {
  const leads = await findTyped(text, signal, () => supabase.rpc('leads_to_link', { p_q: text }))
  return [...leadNames(leads)].map(([value, label]) => ({ value, label }))
}
