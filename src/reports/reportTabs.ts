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
import { lazyScreen } from '../foundation/kit/lazyScreen'
import type { TextKey } from '../foundation/text/dictionary'
import type { Bilingual } from '../foundation/text/language'
import type { ReportTabProps } from './reportTab'

export interface ReportTab {
  key: string
  group: 'trade' | 'accounts' | 'finance' | 'hr'
  /** A text that other modules say too is named by its key. */
  label: TextKey | Bilingual
  icon: LucideIcon
  /** "cash" also chooses which movements of the cash book are summed. Without a bar the report has its own controls. */
  bar?: 'period' | 'cash'
  /** Screens of other modules take nothing. */
  Report: ComponentType<ReportTabProps> | ComponentType
}

/** All reports, in the order of their buttons. */
export const REPORT_TABS: readonly ReportTab[] = [
  {
    ...{ key: 'sales', group: 'trade', label: 'report_sales', icon: ReceiptText, bar: 'cash' },
    Report: lazyScreen(() => import('./trade/SalesTab'), 'SalesTab'),
  },
  {
    ...{ key: 'purchases', group: 'trade', label: 'report_purchases', icon: ShoppingCart, bar: 'cash' },
    Report: lazyScreen(() => import('./trade/PurchasesTab'), 'PurchasesTab'),
  },
  {
    ...{ key: 'inventory', group: 'trade', label: 'report_inventory', icon: Boxes },
    Report: lazyScreen(() => import('./trade/StockTab'), 'StockTab'),
  },
  {
    ...{ key: 'pl', group: 'finance', label: 'report_pl', icon: TrendingUp },
    Report: lazyScreen(() => import('./profitLoss/ProfitLossMount'), 'ProfitLossMount'),
  },
  {
    ...{ key: 'payroll', group: 'hr', label: 'report_payroll', icon: HandCoins, bar: 'period' },
    Report: lazyScreen(() => import('./spending/PayrollTab'), 'PayrollTab'),
  },
  {
    ...{ key: 'vat', group: 'finance', label: 'vat_declaration_title', icon: BadgePercent },
    Report: lazyScreen(() => import('./vat/VatTab'), 'VatTab'),
  },
  {
    ...{ key: 'trial_balance', group: 'finance', label: 'trial_balance_title', icon: Scale, bar: 'period' },
    Report: lazyScreen(() => import('./balance/TrialBalanceTab'), 'TrialBalanceTab'),
  },
  {
    ...{ key: 'financials', group: 'finance', label: 'financial_statements_title', icon: Landmark, bar: 'period' },
    Report: lazyScreen(() => import('./balance/FinancialStatementsTab'), 'FinancialStatementsTab'),
  },
  {
    ...{ key: 'sales_customers', group: 'trade', icon: Users, bar: 'period' },
    label: { ar: 'المبيعات حسب العميل', en: 'Sales by customer' },
    Report: lazyScreen(() => import('./trade/RankingTabs'), 'CustomerSalesTab'),
  },
  {
    ...{ key: 'sales_products', group: 'trade', icon: Package, bar: 'period' },
    label: { ar: 'المبيعات حسب الصنف', en: 'Sales by product' },
    Report: lazyScreen(() => import('./trade/RankingTabs'), 'ProductSalesTab'),
  },
  {
    ...{ key: 'customer_balances', group: 'accounts', icon: Wallet },
    label: { ar: 'أرصدة العملاء (مدين / دائن)', en: 'Customer balances (debit / credit)' },
    Report: lazyScreen(() => import('../sales/statement/CustomerBalances'), 'CustomerBalances'),
  },
  {
    ...{ key: 'expenses', group: 'accounts', icon: ChartPie, bar: 'period' },
    label: { ar: 'المصروفات', en: 'Expenses' },
    Report: lazyScreen(() => import('./spending/ExpensesTab'), 'ExpensesTab'),
  },
]

export const REPORT_GROUPS = [
  { key: 'trade', label: { ar: 'التجارة والمخزون', en: 'Trade & stock' } },
  { key: 'accounts', label: { ar: 'الحسابات والذمم', en: 'Accounts & balances' } },
  { key: 'finance', label: { ar: 'المالية والضرائب', en: 'Finance & tax' } },
  { key: 'hr', label: { ar: 'الموارد البشرية', en: 'People' } },
] as const
