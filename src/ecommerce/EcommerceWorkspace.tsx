/*
 * Puts the screens of the online stores into one ModuleHub and decides whether they can be shown
 * at all. The check for the stores' table has three outcomes: still unknown shows a loading
 * screen, missing shows a warning, and present leaves the hub to its screens. A second check,
 * which builds on the first, decides whether the gold screen is hidden.
 */
import { VIEW_ICONS } from '../foundation/access/views'
import { useTableExists } from '../foundation/backend/useOptionalTenantTable'
import { Notice } from '../foundation/kit/notices/Notice'
import { type HubScreens, ModuleHub } from '../foundation/kit/screens/hub'
import { lazyScreen } from '../foundation/kit/screens/lazyScreen'
import { ScreenLoading } from '../foundation/kit/screens/ScreenLoading'
import { useHasJewelry } from './storeTables'
import { useEcomText } from './texts'

/**
 * Each screen has its own dynamic import, so its code can load apart from the others. The second
 * argument is the name of the export and must match it when a panel is renamed.
 */
const ECOM_SCREENS: HubScreens<'ecom'> = {
  overview: lazyScreen(() => import('./overview/EcomOverviewPanel'), 'EcomOverviewPanel'),
  stores: lazyScreen(() => import('./stores/EcomStoresPanel'), 'EcomStoresPanel'),
  listings: lazyScreen(() => import('./listings/EcomListingsPanel'), 'EcomListingsPanel'),
  connect: lazyScreen(() => import('./connect/ConnectionGuide'), 'ConnectionGuide'),
  orders: lazyScreen(() => import('./orders/EcomOrdersPanel'), 'EcomOrdersPanel'),
  finance: lazyScreen(() => import('./finance/EcomFinancePanel'), 'EcomFinancePanel'),
  reports: lazyScreen(() => import('./reports/EcomReportsPanel'), 'EcomReportsPanel'),
  marketing: lazyScreen(() => import('./marketing/EcomMarketingPanel'), 'EcomMarketingPanel'),
  market: lazyScreen(() => import('./market/MarketRatesPanel'), 'MarketRatesPanel'),
  gold: lazyScreen(() => import('./prices/MetalPricesPanel'), 'MetalPricesPanel'),
  log: lazyScreen(() => import('./log/SyncLogPanel'), 'SyncLogPanel'),
}

/** The company's online stores: what they offer, what they sold, and how they are connected. */
export function EcommerceWorkspace() {
  const text = useEcomText()
  const exists = useTableExists('ecom_stores')
  // Unknown and missing are both passed on as false here; only a table that is known to exist
  // counts.
  const hasJewelry = useHasJewelry(exists === true)
  return (
    <ModuleHub
      view="ecom"
      testId="ecom"
      icon={VIEW_ICONS.ecom}
      title={text('title')}
      subtitle={text('subtitle')}
      screens={ECOM_SCREENS}
      hidden={hasJewelry ? [] : ['gold']}
      instead={
        exists === false ? (
          <Notice tone="warn" testId="ecom-not-ready">
            {text('not_ready')}
          </Notice>
        ) : (
          exists === null && <ScreenLoading />
        )
      }
    />
  )
}
