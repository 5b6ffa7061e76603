import { useKeptTable } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'

// Three tabs need all of them.
const leadTable = createTableSource('crm_leads', { requirePhase: 't:crm_leads' })

/** The company's leads, the newest first. Not every installation has them. */
export const useLeads = () => ({ exists: useTableExists('crm_leads'), ...useKeptTable(leadTable) })
