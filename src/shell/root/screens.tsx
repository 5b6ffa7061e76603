import type { ComponentType } from 'react'
import { JOURNAL_FAMILY_VIEWS, type ViewKey } from '../../foundation/access/views'
import { lazyScreen } from '../../foundation/kit/lazyScreen'

const FinanceLedgerHub = lazyScreen(() => import('../modules/FinanceLedgerHub'), 'FinanceLedgerHub')

/**
 * The screen of each view. A module is added here by one row; what it needs of the workspace its mount
 * takes from `useWorkspace` and `useSharedTable`. A view without a row shows a placeholder.
 */
export const SCREENS: Partial<Record<ViewKey, ComponentType>> = {
  hub: lazyScreen(() => import('../hub/HubMount'), 'HubMount'),
  invoices: lazyScreen(() => import('../../sales/InvoicesMount'), 'InvoicesMount'),
  inventory: lazyScreen(() => import('../../inventory/InventoryMount'), 'InventoryMount'),
  purchases: lazyScreen(() => import('../../inventory/purchasing/PurchaseBillsMount'), 'PurchaseBillsMount'),
  settings: lazyScreen(() => import('../../admin/settings/SettingsMount'), 'SettingsMount'),
  sales: lazyScreen(() => import('../modules/SalesHub'), 'SalesHub'),
  crm: lazyScreen(() => import('../modules/SalesHub'), 'CrmHub'),
  marketing: lazyScreen(() => import('../modules/SalesHub'), 'MarketingHub'),
  pos: lazyScreen(() => import('../../pos/backOffice/PosBackOffice'), 'PosBackOffice'),
  dashboard: lazyScreen(() => import('../../accounting/cashPosition/CashPositionMount'), 'CashPositionMount'),
  debtaging: lazyScreen(() => import('../../accounting/debtAging/DebtAgingMount'), 'DebtAgingMount'),
  profitloss: lazyScreen(() => import('../../reports/profitLoss/ProfitLossMount'), 'ProfitLossMount'),
  guide: lazyScreen(() => import('../modules/UserGuideMount'), 'UserGuideMount'),
  hr: lazyScreen(() => import('../modules/HrHub'), 'HrHub'),
  scm: lazyScreen(() => import('../modules/ProcurementHub'), 'ProcurementHub'),
  reports: lazyScreen(() => import('../../reports/ReportsMount'), 'ReportsMount'),
  requests: lazyScreen(() => import('../../requests/RequestsMount'), 'RequestsMount'),
  ...Object.fromEntries(JOURNAL_FAMILY_VIEWS.map(view => [view, FinanceLedgerHub])),
}
