import {
  BarChart3,
  Compass,
  LayoutDashboard,
  Megaphone,
  Palette,
  Plus,
  Receipt,
  Tags,
  Target,
  Users,
} from 'lucide-react'
import { useFigures } from '../../foundation/backend/useFigures'
import { type GroupedTab, ModuleHub } from '../../foundation/kit/hub'
import { lazyScreen } from '../../foundation/kit/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { salesHubText } from './salesTexts'

const CommissionsMount = lazyScreen(() => import('../../crm/targets/CommissionsMount'), 'CommissionsMount')
const CrmInsightsMount = lazyScreen(() => import('../../crm/leads/CrmInsightsMount'), 'CrmInsightsMount')
const Customer360Mount = lazyScreen(() => import('../../crm/customer360/Customer360Mount'), 'Customer360Mount')
const CustomerStatementMount = lazyScreen(
  () => import('../../sales/statement/CustomerStatementMount'),
  'CustomerStatementMount',
)
const CustomersMount = lazyScreen(() => import('../../crm/directory/DirectoryMounts'), 'CustomersMount')
const FollowUpsMount = lazyScreen(() => import('../../crm/leads/FollowUpsMount'), 'FollowUpsMount')
const InstallmentsMount = lazyScreen(() => import('../../sales/installments/InstallmentsMount'), 'InstallmentsMount')
const InvoiceNotesMount = lazyScreen(() => import('../../crm/notes/InvoiceNotesMount'), 'InvoiceNotesMount')
const InvoicesMount = lazyScreen(() => import('../../sales/InvoicesMount'), 'InvoicesMount')
const LeadsMount = lazyScreen(() => import('../../crm/leads/LeadsMount'), 'LeadsMount')
const PosMount = lazyScreen(() => import('../../pos/screen/PosMount'), 'PosMount')
const PriceListsMount = lazyScreen(() => import('../../crm/priceLists/PriceListsMount'), 'PriceListsMount')
const QuotationsMount = lazyScreen(() => import('../../crm/quotations/QuotationsMount'), 'QuotationsMount')
const RecurringMount = lazyScreen(() => import('../../sales/recurring/RecurringMount'), 'RecurringMount')
const SalesDashboardMount = lazyScreen(() => import('../../crm/dashboard/SalesDashboardMount'), 'SalesDashboardMount')
const SalesOrdersMount = lazyScreen(() => import('../../sales/orders/SalesOrdersMount'), 'SalesOrdersMount')
const SalesReportMount = lazyScreen(() => import('../../crm/report/TradeReportMounts'), 'SalesReportMount')
const SalesReturnsMount = lazyScreen(() => import('../../sales/returns/SalesReturnsMount'), 'SalesReturnsMount')
const SalesTargetsMount = lazyScreen(() => import('../../crm/targets/SalesTargetsMount'), 'SalesTargetsMount')

type SalesHubText = Parameters<typeof salesHubText>[1]

/** The screens of selling. */
export const SALES_TABS: GroupedTab<SalesHubText, 'over' | 'sell' | 'plan' | 'rep'>[] = [
  { key: 'dashboard', group: 'over', label: 'dashboard', Screen: SalesDashboardMount },
  { key: 'pos', group: 'sell', label: 'pos', views: ['pos', 'invoices'], Screen: PosMount },
  { key: 'quotes', group: 'sell', label: 'quotes', Screen: QuotationsMount },
  { key: 'orders', group: 'sell', label: 'orders', Screen: SalesOrdersMount },
  { key: 'invoices', group: 'sell', label: 'invoices', views: ['invoices'], Screen: InvoicesMount },
  { key: 'notes', group: 'sell', label: 'notes', views: ['invoices'], Screen: InvoiceNotesMount },
  { key: 'sreturns', group: 'sell', label: 'sreturns', views: ['invoices'], Screen: SalesReturnsMount },
  { key: 'recurring', group: 'sell', label: 'recurring', views: ['invoices'], Screen: RecurringMount },
  { key: 'installments', group: 'sell', label: 'installments', views: ['invoices'], Screen: InstallmentsMount },
  { key: 'targets', group: 'plan', label: 'targets', views: ['invoices'], Screen: SalesTargetsMount },
  { key: 'commissions', group: 'plan', label: 'commissions', views: ['invoices'], Screen: CommissionsMount },
  { key: 'prices', group: 'plan', label: 'prices', views: ['invoices'], Screen: PriceListsMount },
  { key: 'reports', group: 'rep', label: 'reports', views: ['invoices'], Screen: SalesReportMount },
]

/** Selling, from the quotation to the report. */
export function SalesHub() {
  const { lang } = useLanguage()
  const { access, navigation } = useWorkspace()
  // Cashiers come here for the till alone.
  const isCashier = !access.views.includes('sales')
  const undecided = useFigures('undecided_quotes', isCashier ? null : {}).figures
  const sells = access.views.includes('invoices')
  return (
    <ModuleHub
      view="sales"
      testId="sales-workspace"
      icon={Receipt}
      title={salesHubText(lang, 'sales')}
      subtitle={salesHubText(lang, 'sales_sub')}
      text={salesHubText}
      actions={
        isCashier
          ? []
          : [
              ...(sells
                ? [
                    {
                      label: salesHubText(lang, 'new_invoice'),
                      icon: Plus,
                      onClick: () => navigation.goTo('invoices', { openForm: true }),
                    },
                  ]
                : []),
              { label: salesHubText(lang, 'new_quote'), onClick: () => navigation.goTab('sales', { tab: 'quotes' }) },
            ]
      }
      groups={[
        { key: 'over', label: 'over', icon: LayoutDashboard },
        { key: 'sell', label: 'sell', icon: Receipt },
        { key: 'plan', label: 'plan', icon: Target },
        { key: 'rep', label: 'rep', icon: BarChart3 },
      ]}
      tabs={isCashier ? SALES_TABS.filter(({ key }) => key === 'pos') : SALES_TABS}
      waiting={{ quotes: undecided }}
    />
  )
}

/** The screens of customer relations. */
export const CRM_TABS: GroupedTab<SalesHubText, 'cust'>[] = [
  { key: 'pipeline', group: 'cust', label: 'pipeline', Screen: CustomersMount },
  { key: 'leads', group: 'cust', label: 'leads', Screen: LeadsMount },
  { key: 'followups', group: 'cust', label: 'followups', Screen: FollowUpsMount },
  { key: 'c360', group: 'cust', label: 'c360', Screen: Customer360Mount },
  { key: 'statement', group: 'cust', label: 'statement', Screen: CustomerStatementMount },
  { key: 'crminsights', group: 'cust', label: 'crminsights', Screen: CrmInsightsMount },
]

/** Customers, and those who may become some. */
export function CrmHub() {
  const { lang } = useLanguage()
  const { navigation } = useWorkspace()
  return (
    <ModuleHub
      view="crm"
      testId="crm-workspace"
      icon={Users}
      title={salesHubText(lang, 'crm')}
      subtitle={salesHubText(lang, 'crm_sub')}
      text={salesHubText}
      actions={[
        {
          label: salesHubText(lang, 'new_lead'),
          icon: Plus,
          onClick: () => navigation.goTab('crm', { tab: 'leads' }),
        },
        { label: salesHubText(lang, 'statement'), onClick: () => navigation.goTab('crm', { tab: 'statement' }) },
      ]}
      groups={[{ key: 'cust', label: 'cust' }]}
      tabs={CRM_TABS}
    />
  )
}

/** The screens of marketing. */
export const MARKETING_TABS: GroupedTab<SalesHubText, 'mkd' | 'mks' | 'mkt' | 'mkb' | 'mka'>[] = [
  { key: 'mkdash', group: 'mkd', label: 'mkdash' },
  { key: 'plans', group: 'mks', label: 'plans' },
  { key: 'campaigns', group: 'mkt', label: 'campaigns' },
  { key: 'mkcal', group: 'mkt', label: 'mkcal' },
  { key: 'mkchan', group: 'mkt', label: 'mkchan' },
  { key: 'mkcontent', group: 'mkb', label: 'mkcontent' },
  { key: 'mkassets', group: 'mkb', label: 'mkassets' },
  { key: 'mkcreative', group: 'mkb', label: 'mkcreative' },
  { key: 'crminsights', group: 'mka', label: 'sources', Screen: CrmInsightsMount },
]

/** Campaigns, and what they bring. */
export function MarketingHub() {
  const { lang } = useLanguage()
  const { navigation } = useWorkspace()
  return (
    <ModuleHub
      view="marketing"
      testId="marketing-workspace"
      icon={Megaphone}
      title={salesHubText(lang, 'marketing')}
      subtitle={salesHubText(lang, 'marketing_sub')}
      text={salesHubText}
      actions={[
        {
          label: salesHubText(lang, 'open_campaigns'),
          onClick: () => navigation.goTab('marketing', { tab: 'campaigns' }),
        },
      ]}
      groups={[
        { key: 'mkd', label: 'mkd', icon: LayoutDashboard },
        { key: 'mks', label: 'mks', icon: Compass },
        { key: 'mkt', label: 'mkt', icon: Megaphone },
        { key: 'mkb', label: 'mkb', icon: Palette },
        { key: 'mka', label: 'mka', icon: Tags },
      ]}
      tabs={MARKETING_TABS}
    />
  )
}
