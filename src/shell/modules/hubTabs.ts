import type { ViewKey } from '../../foundation/access/views'
import { HR_TABS } from '../../hr/HrHome'
import { REPORT_TABS } from '../../reports/reportTabs'
import { REQUEST_TABS } from '../../requests/requestTabs'
import { LEDGER_HUB_TABS } from './FinanceLedgerHub'
import { PROCUREMENT_TABS } from './ProcurementHub'
import { CRM_TABS, MARKETING_TABS, SALES_TABS } from './SalesHub'

interface ModuleTab {
  key: string
  /** Only whoever may see one of these finds the tab. */
  views?: ViewKey[]
  /** None while the tab isn't built yet. */
  Screen?: unknown
}

/** The tabs of the modules whose services the guide leads to. */
export const HUB_TABS: Partial<Record<ViewKey, readonly ModuleTab[]>> = {
  journal: LEDGER_HUB_TABS,
  sales: SALES_TABS,
  crm: CRM_TABS,
  marketing: MARKETING_TABS,
  scm: PROCUREMENT_TABS,
  hr: HR_TABS,
  requests: REQUEST_TABS.map(key => ({ key, Screen: key !== 'myapp' })),
  reports: REPORT_TABS.map(({ key, Report: Screen }) => ({ key, Screen })),
}
