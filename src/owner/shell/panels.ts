import type { ReactNode } from 'react'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import type { ConsoleView } from './navigation'

/** What each view shows, loaded when it is first opened. A panel asks the server for its own rows. */
export const PANELS: Record<ConsoleView, (props: object) => ReactNode> = {
  cockpit: lazyScreen(() => import('../money/FinancialCockpit'), 'FinancialCockpit'),
  zatca: lazyScreen(() => import('../companies/ZatcaTenantList'), 'ZatcaTenantList'),
  offers: lazyScreen(() => import('../offers/PublicOfferPanel'), 'PublicOfferPanel'),
  ads: lazyScreen(() => import('../ads/AdStudio'), 'AdStudio'),
  unlocks: lazyScreen(() => import('../unlocks/UnlockRequestsQueue'), 'UnlockRequestsQueue'),
  stklinks: lazyScreen(() => import('../links/HoldingLinkRequestsQueue'), 'HoldingLinkRequestsQueue'),
  ledger: lazyScreen(() => import('../ledger/PlatformLedger'), 'PlatformLedger'),
  accounting: lazyScreen(() => import('../books/PlatformAccounting'), 'PlatformAccounting'),
  requests: lazyScreen(() => import('../settings/RequestsPanel'), 'RequestsPanel'),
}
