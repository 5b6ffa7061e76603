import { VIEW_ICONS } from '../../foundation/access/views'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { Notice } from '../../foundation/kit/notices/Notice'
import { type HubScreens, ModuleHub } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { useEcomText } from '../texts'
import { EcomFinancePanel } from './EcomFinancePanel'
import { useFinanceText } from './texts'

const ReportsPanel = lazyScreen(() => import('../reports/EcomReportsPanel'), 'EcomReportsPanel')

/** Nothing here leads to the stores, which accounting may not see. */
const SCREENS: HubScreens<'ecom_fin'> = { main: () => <EcomFinancePanel />, reports: () => <ReportsPanel /> }

/** The money of the online stores, for whoever keeps the books and has no business in the stores. */
export function EcommerceFinanceScreen() {
  const text = useFinanceText()
  const common = useEcomText()
  const exists = useTableExists('ecom_stores')
  return (
    <ModuleHub
      view="ecom_fin"
      testId="ecom-fin"
      icon={VIEW_ICONS.ecom_fin}
      title={text('screen')}
      subtitle={text('subtitle')}
      screens={SCREENS}
      instead={
        exists === false ? (
          <Notice tone="warn" testId="ecom-not-ready">
            {common('not_ready')}
          </Notice>
        ) : (
          exists === null && <ScreenLoading />
        )
      }
    />
  )
}
