import {
  BadgePercent,
  Boxes,
  ChartPie,
  HandCoins,
  Landmark,
  type LucideIcon,
  Package,
  ReceiptText,
  Scale,
  ShoppingCart,
  TrendingUp,
  Users,
  Wallet,
} from 'lucide-react'
import type { ComponentType } from 'react'
import type { TabKey } from '../foundation/access/tabs'
import { lazyScreen } from '../foundation/kit/screens/lazyScreen'
import type { ReportTabProps } from './reportTab'

interface ReportTab {
  icon: LucideIcon
  /** "cash" also chooses which movements of the cash book are summed. Without a bar the report has its own controls. */
  bar?: 'period' | 'cash'
  /** Screens of other modules take nothing. */
  Report: ComponentType<ReportTabProps> | ComponentType
}

export const REPORTS: Record<TabKey<'reports'>, ReportTab> = {
  sales: {
    icon: ReceiptText,
    bar: 'cash',
    Report: lazyScreen(() => import('./trade/SalesTab'), 'SalesTab'),
  },
  purchases: {
    icon: ShoppingCart,
    bar: 'cash',
    Report: lazyScreen(() => import('./trade/PurchasesTab'), 'PurchasesTab'),
  },
  inventory: {
    icon: Boxes,
    Report: lazyScreen(() => import('./trade/StockTab'), 'StockTab'),
  },
  pl: {
    icon: TrendingUp,
    Report: lazyScreen(() => import('./profitLoss/ProfitLossMount'), 'ProfitLossMount'),
  },
  payroll: {
    icon: HandCoins,
    bar: 'period',
    Report: lazyScreen(() => import('./spending/PayrollTab'), 'PayrollTab'),
  },
  vat: {
    icon: BadgePercent,
    Report: lazyScreen(() => import('./vat/VatTab'), 'VatTab'),
  },
  trial_balance: {
    icon: Scale,
    bar: 'period',
    Report: lazyScreen(() => import('./balance/TrialBalanceTab'), 'TrialBalanceTab'),
  },
  financials: {
    icon: Landmark,
    bar: 'period',
    Report: lazyScreen(() => import('./balance/FinancialStatementsTab'), 'FinancialStatementsTab'),
  },
  sales_customers: {
    icon: Users,
    bar: 'period',
    Report: lazyScreen(() => import('./trade/RankingTabs'), 'CustomerSalesTab'),
  },
  sales_products: {
    icon: Package,
    bar: 'period',
    Report: lazyScreen(() => import('./trade/RankingTabs'), 'ProductSalesTab'),
  },
  customer_balances: {
    icon: Wallet,
    Report: lazyScreen(() => import('../sales/statement/CustomerBalances'), 'CustomerBalances'),
  },
  expenses: {
    icon: ChartPie,
    bar: 'period',
    Report: lazyScreen(() => import('./spending/ExpensesTab'), 'ExpensesTab'),
  },
}

export const REPORT_GROUPS = [
  { key: 'trade', label: { ar: 'التجارة والمخزون', en: 'Trade & stock' } },
  { key: 'accounts', label: { ar: 'الحسابات والذمم', en: 'Accounts & balances' } },
  { key: 'finance', label: { ar: 'المالية والضرائب', en: 'Finance & tax' } },
  { key: 'hr', label: { ar: 'الموارد البشرية', en: 'People' } },
] as const
