/*
 * Draws the accounting and treasury hub and turns the menu's current view into the tab to start
 * on. The table of lazy screens says what each tab shows, and ModuleHub does the drawing and
 * switching. The view comes from the workspace's navigation, passes through DEFAULT_TABS and
 * reaches ModuleHub as the entry.
 */
import { BookOpenText } from 'lucide-react'
import type { ViewKey } from '../../foundation/access/views'
import { useFigures } from '../../foundation/backend/useFigures'
import { type HubScreens, ModuleHub } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'

/**
 * The keys are the tab keys, and the entry below relies on them: a menu view such as expenses or
 * cheques opens its tab because both bear the same name. Renaming a key therefore needs a line in
 * DEFAULT_TABS. The second argument of lazyScreen names the export to take from the module, which
 * is how vaults and banks can share one.
 */
const LEDGER_SCREENS: HubScreens<'journal'> = {
  journal: lazyScreen(() => import('../../accounting/journal/JournalMount'), 'JournalMount'),
  controls: lazyScreen(() => import('../../accounting/chartOfAccounts/FinanceControlsMount'), 'FinanceControlsMount'),
  cashbox: lazyScreen(() => import('../../accounting/cashBook/CashBookMount'), 'CashBookMount'),
  vaults: lazyScreen(() => import('../../accounting/cashBook/TreasuryMounts'), 'VaultsMount'),
  banks: lazyScreen(() => import('../../accounting/cashBook/TreasuryMounts'), 'BanksMount'),
  sync: lazyScreen(
    () => import('../../accounting/bankReconciliation/BankReconciliationMount'),
    'BankReconciliationMount',
  ),
  expenses: lazyScreen(() => import('../../accounting/expenses/ExpensesMount'), 'ExpensesMount'),
  fixed_assets: lazyScreen(() => import('../../accounting/fixedAssets/FixedAssetsMount'), 'FixedAssetsMount'),
  petty_cash: lazyScreen(() => import('../../accounting/pettyCash/PettyCashMount'), 'PettyCashMount'),
  cost_centers: lazyScreen(() => import('../../accounting/costCentres/CostCentresMount'), 'CostCentresMount'),
  budgets: lazyScreen(() => import('../../accounting/budgets/BudgetsMount'), 'BudgetsMount'),
  cheques: lazyScreen(() => import('../../accounting/cheques/ChequesMount'), 'ChequesMount'),
  mkt_requests: lazyScreen(
    () => import('../../marketing/spending/MarketingSpendApprovalPanel'),
    'MarketingSpendApprovalPanel',
  ),
}

/** The tab that a view of the menu opens, where it bears another name. */
const DEFAULT_TABS: Partial<Record<ViewKey, string>> = { treasury_bank: 'vaults' }

/** Accounting and treasury. Several views of the menu lead here, each to a tab of its own. */
export function FinanceLedgerHub() {
  const { t } = useLanguage()
  const { view } = useWorkspace().navigation
  // Becomes the count on the mkt_requests tab. It is undefined until the figure has arrived.
  const asked = useFigures('marketing_requests_waiting', {}).figures
  // The hub's own view stays journal whatever the menu says; only the entry varies. With
  // treasury_bank the entry's tab is vaults, and with petty_cash, which DEFAULT_TABS doesn't list,
  // it is petty_cash itself.
  return (
    <ModuleHub
      view="journal"
      entry={{ view, tab: DEFAULT_TABS[view] ?? view }}
      testId="ledger"
      icon={BookOpenText}
      title={t('nav_journal')}
      screens={LEDGER_SCREENS}
      waiting={{ mkt_requests: asked }}
    />
  )
}
