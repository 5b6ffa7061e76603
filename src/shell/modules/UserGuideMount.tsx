/*
 * Connects the user guide to the workspace: it hands over the navigation, the reader's rights, the
 * company's name and a test of whether a place in the program exists.
 */
import { UserGuideScreen } from '../../admin/guide/UserGuideScreen'
import { rightsOf } from '../../foundation/access/permissions'
import type { TabbedView } from '../../foundation/access/tabs'
import type { ViewKey } from '../../foundation/access/views'
import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { POS_SCREENS } from '../../pos/backOffice/PosBackOffice'
import { LEDGER_SCREENS } from './FinanceLedgerHub'
import { HR_SCREENS } from './HrHub'
import { PROCUREMENT_SCREENS } from './ProcurementHub'
import { CRM_SCREENS, MARKETING_SCREENS, SALES_SCREENS } from './SalesHub'

/** The screens of hubs that aren't complete yet. */
const HUBS: { [View in TabbedView]?: object } = {
  sales: SALES_SCREENS,
  crm: CRM_SCREENS,
  marketing: MARKETING_SCREENS,
  scm: PROCUREMENT_SCREENS,
  journal: LEDGER_SCREENS,
  hr: HR_SCREENS,
  pos: POS_SCREENS,
}

export function UserGuideMount() {
  const workspace = useWorkspace()
  const settings = useCompanySettings()

  // The cast only satisfies the compiler: a view without a hub in HUBS gives undefined, and then
  // hasScreen alone decides. For a hub, a given tab must also be a key of its table, so sales with
  // quotes passes but sales with leads doesn't. Without a tab the view is enough.
  function isBuilt(view: ViewKey, tab?: string): boolean {
    const screens = HUBS[view as TabbedView]
    return workspace.hasScreen(view) && (!screens || !tab || tab in screens)
  }

  // The company's name is an empty string until the settings have loaded.
  return (
    <UserGuideScreen
      go={workspace.navigation.goTab}
      allowedViews={rightsOf(workspace)}
      company={settings?.company_name ?? ''}
      isBuilt={isBuilt}
    />
  )
}
