import { LEDGER_HUB_TABS } from '../../accounting/FinanceLedgerHub'
import { CRM_TABS, MARKETING_TABS, SALES_TABS } from '../../crm/SalesHub'
import type { ViewKey } from '../../foundation/access/views'
import type { HubTab } from '../../foundation/kit/hub'
import { PROCUREMENT_TABS } from '../../inventory/ProcurementHub'

/** The tabs of the modules whose services the guide leads to. */
export const HUB_TABS: Partial<Record<ViewKey, readonly HubTab<string>[]>> = {
  journal: LEDGER_HUB_TABS,
  sales: SALES_TABS,
  crm: CRM_TABS,
  marketing: MARKETING_TABS,
  scm: PROCUREMENT_TABS,
}
