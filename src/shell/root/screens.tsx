import type { ComponentType } from 'react'
import type { ViewKey } from '../../foundation/access/views'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { moduleScreen } from '../../foundation/kit/screens/moduleScreen'

/** A view that opens a tab of the ledger. The tab's code comes beside that of its hub, which would ask for it later. */
const ledgerScreen = (loadTab: () => Promise<unknown>) =>
  moduleScreen(async () => {
    const [hub] = await Promise.all([import('../modules/FinanceLedgerHub'), loadTab()])
    return hub
  }, 'FinanceLedgerHub')

/**
 * The screen of each view. A module is added here by one row; what it needs of the workspace its mount
 * takes from `useWorkspace` and `useSharedTable`.
 */
export const SCREENS: Record<ViewKey, ComponentType> = {
  hub: lazyScreen(() => import('../hub/HubMount'), 'HubMount'),
  invoices: moduleScreen(() => import('../../sales/InvoicesMount'), 'InvoicesMount'),
  inventory: moduleScreen(() => import('../../inventory/InventoryMount'), 'InventoryMount'),
  purchases: moduleScreen(() => import('../../inventory/purchasing/PurchaseBillsMount'), 'PurchaseBillsMount'),
  settings: moduleScreen(() => import('../../admin/settings/SettingsMount'), 'SettingsMount'),
  sales: moduleScreen(() => import('../modules/SalesHub'), 'SalesHub'),
  crm: moduleScreen(() => import('../modules/SalesHub'), 'CrmHub'),
  marketing: moduleScreen(() => import('../modules/SalesHub'), 'MarketingHub'),
  pos: moduleScreen(() => import('../../pos/backOffice/PosBackOffice'), 'PosBackOffice'),
  branches: moduleScreen(() => import('../../admin/branches/BranchOperations'), 'BranchOperations'),
  dashboard: moduleScreen(() => import('../../accounting/cashPosition/CashPositionMount'), 'CashPositionMount'),
  debtaging: moduleScreen(() => import('../../accounting/debtAging/DebtAgingMount'), 'DebtAgingMount'),
  profitloss: moduleScreen(() => import('../../reports/profitLoss/ProfitLossMount'), 'ProfitLossMount'),
  guide: moduleScreen(() => import('../../admin/guide/UserGuideMount'), 'UserGuideMount'),
  hr: moduleScreen(() => import('../modules/HrHub'), 'HrHub'),
  scm: moduleScreen(() => import('../modules/ProcurementHub'), 'ProcurementHub'),
  reports: moduleScreen(() => import('../../reports/ReportsMount'), 'ReportsMount'),
  projects: moduleScreen(() => import('../../projects/ProjectsWorkspace'), 'ProjectsWorkspace'),
  requests: moduleScreen(() => import('../../requests/RequestsMount'), 'RequestsMount'),
  ecom: moduleScreen(() => import('../../ecommerce/EcommerceWorkspace'), 'EcommerceWorkspace'),
  ecom_fin: moduleScreen(() => import('../../ecommerce/finance/EcommerceFinanceScreen'), 'EcommerceFinanceScreen'),
  contracting: moduleScreen(() => import('../../industries/contracting/ContractingWorkspace'), 'ContractingWorkspace'),
  manufacturing: moduleScreen(
    () => import('../../industries/manufacturing/ManufacturingWorkspace'),
    'ManufacturingWorkspace',
  ),
  clinic: moduleScreen(() => import('../../industries/clinic/ClinicWorkspace'), 'ClinicWorkspace'),
  restaurant: moduleScreen(() => import('../../industries/restaurant/RestaurantWorkspace'), 'RestaurantWorkspace'),
  stakeholders: moduleScreen(() => import('../../stakeholders/StakeholdersWorkspace'), 'StakeholdersWorkspace'),
  realestate: moduleScreen(() => import('../../industries/realestate/RealEstateWorkspace'), 'RealEstateWorkspace'),
  journal: ledgerScreen(() => import('../../accounting/journal/JournalMount')),
  expenses: ledgerScreen(() => import('../../accounting/expenses/ExpensesMount')),
  treasury_bank: ledgerScreen(() => import('../../accounting/cashBook/TreasuryMounts')),
  fixed_assets: ledgerScreen(() => import('../../accounting/fixedAssets/FixedAssetsMount')),
  petty_cash: ledgerScreen(() => import('../../accounting/pettyCash/PettyCashMount')),
  cost_centers: ledgerScreen(() => import('../../accounting/costCentres/CostCentresMount')),
}
