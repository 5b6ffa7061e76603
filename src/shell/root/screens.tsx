/*
 * Maps each view key except home to the component that draws it, with every module behind a
 * dynamic import. moduleScreen takes a loader and the name of the export to show; hubScreen builds
 * on it and starts loading one tab next to the hub. The record is typed over ViewKey, so a new key
 * without a row fails type checking. sales, crm and marketing load the same SalesHub module but
 * show different exports, whereas the ledger keys from journal to cost_centers must keep pointing
 * at the one FinanceLedgerHub constant, since React keeps a screen mounted only while its
 * component type is the same.
 */
import type { ComponentType } from 'react'
import type { ViewKey } from '../../foundation/access/views'
import { moduleScreen } from '../../foundation/kit/screens/moduleScreen'

/** A view whose hub mostly opens with one tab. The tab's code comes beside that of the hub, which would ask for it later. */
const hubScreen = <Name extends string>(
  loadHub: () => Promise<Record<Name, ComponentType>>,
  name: Name,
  loadTab: () => Promise<unknown>,
) =>
  moduleScreen(async () => {
    // Both imports start together, so the wait is that of the slower one and not the sum: 200 ms
    // for the hub and 150 ms for the tab take about 200, not 350. The tab's module is not used
    // here; loading it fills the module cache, where the hub's own later import finds it. That
    // helps only as long as the path given for the tab leads to the same module the hub will ask
    // for. Promise.all rejects when either import fails, so the hub's screen depends on the tab's
    // code arriving too.
    const [hub] = await Promise.all([loadHub(), loadTab()])
    return hub
  }, name)

/** All its views share one screen, which stays when somebody goes from one to the other. */
const FinanceLedgerHub = hubScreen(
  () => import('../modules/FinanceLedgerHub'),
  'FinanceLedgerHub',
  () => import('../../accounting/journal/JournalMount'),
)

/**
 * The screen of each view but home, which comes with the frame. A module is added here by one row; what it needs of the
 * workspace its mount takes from `useWorkspace` and `useSharedTable`.
 */
export const SCREENS: Record<Exclude<ViewKey, 'hub'>, ComponentType> = {
  invoices: moduleScreen(() => import('../../sales/InvoicesMount'), 'InvoicesMount'),
  inventory: moduleScreen(() => import('../../inventory/InventoryMount'), 'InventoryMount'),
  purchases: moduleScreen(() => import('../../inventory/purchasing/PurchaseBillsMount'), 'PurchaseBillsMount'),
  settings: moduleScreen(() => import('../../admin/settings/SettingsMount'), 'SettingsMount'),
  sales: hubScreen(
    () => import('../modules/SalesHub'),
    'SalesHub',
    () => import('../../crm/dashboard/SalesDashboardMount'),
  ),
  crm: hubScreen(
    () => import('../modules/SalesHub'),
    'CrmHub',
    () => import('../../crm/directory/DirectoryMounts'),
  ),
  marketing: hubScreen(
    () => import('../modules/SalesHub'),
    'MarketingHub',
    () => import('../../marketing/dashboard/MarketingDashboardMount'),
  ),
  pos: moduleScreen(() => import('../../pos/backOffice/PosBackOffice'), 'PosBackOffice'),
  branches: moduleScreen(() => import('../../admin/branches/BranchOperations'), 'BranchOperations'),
  dashboard: moduleScreen(() => import('../../accounting/cashPosition/CashPositionMount'), 'CashPositionMount'),
  debtaging: moduleScreen(() => import('../../accounting/debtAging/DebtAgingMount'), 'DebtAgingMount'),
  profitloss: moduleScreen(() => import('../../reports/profitLoss/ProfitLossMount'), 'ProfitLossMount'),
  guide: moduleScreen(() => import('../../admin/guide/UserGuideMount'), 'UserGuideMount'),
  hr: hubScreen(
    () => import('../modules/HrHub'),
    'HrHub',
    () => import('../../hr/dashboard/HrDashboardMount'),
  ),
  scm: hubScreen(
    () => import('../modules/ProcurementHub'),
    'ProcurementHub',
    () => import('../../inventory/dashboard/ProcurementDashboardMount'),
  ),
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
  journal: FinanceLedgerHub,
  expenses: FinanceLedgerHub,
  treasury_bank: FinanceLedgerHub,
  fixed_assets: FinanceLedgerHub,
  petty_cash: FinanceLedgerHub,
  cost_centers: FinanceLedgerHub,
}
