import { BookOpenText } from 'lucide-react'
import type { ViewKey } from '../../foundation/access/views'
import { HubScreen, type HubTab, useHubTabs } from '../../foundation/kit/hub'
import { lazyScreen } from '../../foundation/kit/lazyScreen'
import { ModuleWorkspace } from '../../foundation/kit/ModuleWorkspace'
import { type TextKey, translate } from '../../foundation/text/dictionary'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'

/** The finance screens in their order. Several views of the menu lead here, each to a tab of its own. */
export const LEDGER_HUB_TABS = [
  {
    key: 'journal',
    label: 'tab_ledger_journal',
    views: ['journal'],
    Screen: lazyScreen(() => import('../../accounting/journal/JournalMount'), 'JournalMount'),
  },
  {
    key: 'controls',
    label: 'tab_ledger_controls',
    views: ['journal'],
    Screen: lazyScreen(() => import('../../accounting/chartOfAccounts/FinanceControlsMount'), 'FinanceControlsMount'),
  },
  {
    key: 'cashbox',
    label: 'tab_ledger_cashbox',
    views: ['journal', 'treasury_bank'],
    Screen: lazyScreen(() => import('../../accounting/cashBook/CashBookMount'), 'CashBookMount'),
  },
  {
    key: 'vaults',
    label: 'tab_ledger_vaults',
    views: ['treasury_bank'],
    Screen: lazyScreen(() => import('../../accounting/cashBook/TreasuryMounts'), 'VaultsMount'),
  },
  {
    key: 'banks',
    label: 'tab_ledger_banks',
    views: ['treasury_bank'],
    Screen: lazyScreen(() => import('../../accounting/cashBook/TreasuryMounts'), 'BanksMount'),
  },
  {
    key: 'sync',
    label: 'tab_ledger_sync',
    views: ['treasury_bank'],
    Screen: lazyScreen(
      () => import('../../accounting/bankReconciliation/BankReconciliationMount'),
      'BankReconciliationMount',
    ),
  },
  {
    key: 'expenses',
    label: 'tab_ledger_expenses',
    views: ['expenses'],
    Screen: lazyScreen(() => import('../../accounting/expenses/ExpensesMount'), 'ExpensesMount'),
  },
  {
    key: 'fixed_assets',
    label: 'tab_ledger_fixed_assets',
    views: ['fixed_assets'],
    Screen: lazyScreen(() => import('../../accounting/fixedAssets/FixedAssetsMount'), 'FixedAssetsMount'),
  },
  {
    key: 'petty_cash',
    label: 'tab_ledger_petty_cash',
    views: ['petty_cash'],
    Screen: lazyScreen(() => import('../../accounting/pettyCash/PettyCashMount'), 'PettyCashMount'),
  },
  {
    key: 'cost_centers',
    label: 'tab_ledger_cost_centers',
    views: ['cost_centers'],
    Screen: lazyScreen(() => import('../../accounting/costCentres/CostCentresMount'), 'CostCentresMount'),
  },
  {
    key: 'budgets',
    label: 'tab_ledger_budgets',
    views: ['expenses', 'cost_centers'],
    Screen: lazyScreen(() => import('../../accounting/budgets/BudgetsMount'), 'BudgetsMount'),
  },
  {
    key: 'cheques',
    label: 'tab_ledger_cheques',
    views: ['treasury_bank', 'journal'],
    Screen: lazyScreen(() => import('../../accounting/cheques/ChequesMount'), 'ChequesMount'),
  },
  { key: 'mkt_requests', label: 'tab_ledger_mkt_requests', views: ['journal'] },
] satisfies HubTab<TextKey>[]

/** The tab that a view of the menu opens, where it bears another name. */
const LEDGER_HUB_DEFAULT_TAB: Partial<Record<ViewKey, string>> = { treasury_bank: 'vaults' }

/** Accounting and treasury, a tab for each screen that the user may open. */
export function FinanceLedgerHub() {
  const { t } = useLanguage()
  const { view } = useWorkspace().navigation
  const hub = useHubTabs(view, LEDGER_HUB_TABS, LEDGER_HUB_DEFAULT_TAB[view] ?? view)
  const [first, ...others] = hub.tabs.map(({ key, label }) => ({ key, label: t(label) }))
  return (
    <div data-testid="finance-ledger">
      <ModuleWorkspace
        testId="ledger"
        icon={BookOpenText}
        title={t('nav_journal')}
        branches={first ? [{ key: 'ledger', label: t('nav_journal'), tabs: [first, ...others] }] : []}
        tab={hub.tab?.key ?? ''}
        onTab={hub.setTab}
      >
        <HubScreen hub={hub} text={translate} />
      </ModuleWorkspace>
    </div>
  )
}
