/*
 * Draws three hubs, for selling, customer relations and marketing, each from its own table of lazy
 * screens and the texts in salesTexts. They share the same pattern: language and navigation come
 * from hooks, the buttons lead to a tab or a view, and ModuleHub draws the rest. Only the sales
 * hub looks at rights and shows counts, because cashiers use it too. The tab crminsights stands in
 * both the customer and the marketing table and loads the same screen, so a change to that screen
 * shows in both hubs.
 */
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
import { tabName } from '../../foundation/access/tabs'
import { useFigures } from '../../foundation/backend/useFigures'
import { useHubToday } from '../../foundation/collaboration/useHubToday'
import { type HubScreens, ModuleHub } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { salesHubText } from './salesTexts'

/** The screens of selling. */
const SALES_SCREENS: HubScreens<'sales'> = {
  dashboard: lazyScreen(() => import('../../crm/dashboard/SalesDashboardMount'), 'SalesDashboardMount'),
  pos: lazyScreen(() => import('../../pos/screen/PosMount'), 'PosMount'),
  quotes: lazyScreen(() => import('../../crm/quotations/QuotationsMount'), 'QuotationsMount'),
  orders: lazyScreen(() => import('../../sales/orders/SalesOrdersMount'), 'SalesOrdersMount'),
  invoices: lazyScreen(() => import('../../sales/InvoicesMount'), 'InvoicesMount'),
  notes: lazyScreen(() => import('../../crm/notes/InvoiceNotesMount'), 'InvoiceNotesMount'),
  sreturns: lazyScreen(() => import('../../sales/returns/SalesReturnsMount'), 'SalesReturnsMount'),
  recurring: lazyScreen(() => import('../../sales/recurring/RecurringMount'), 'RecurringMount'),
  installments: lazyScreen(() => import('../../sales/installments/InstallmentsMount'), 'InstallmentsMount'),
  targets: lazyScreen(() => import('../../crm/targets/SalesTargetsMount'), 'SalesTargetsMount'),
  commissions: lazyScreen(() => import('../../crm/targets/CommissionsMount'), 'CommissionsMount'),
  prices: lazyScreen(() => import('../../crm/priceLists/PriceListsMount'), 'PriceListsMount'),
  reports: lazyScreen(() => import('../../crm/report/TradeReportMounts'), 'SalesReportMount'),
}

/** Selling, from the quotation to the report. */
export function SalesHub() {
  const { lang } = useLanguage()
  const { access, navigation } = useWorkspace()
  // Cashiers come here for the till alone.
  const isCashier = !access.views.includes('sales')
  // Cashiers get null in place of the arguments, since a hook can't be skipped from one render to
  // the next. The result becomes the count on the quotes tab.
  const undecided = useFigures('undecided_quotes', isCashier ? null : {}).figures
  // Read for cashiers as well. Only the number of today's returns is used here, as the count on
  // the sreturns tab.
  const { today } = useHubToday()
  // A right of its own, apart from sales: it governs the button for a new invoice and nothing else
  // in this hub.
  const sells = access.views.includes('invoices')
  // The cashier test comes first and wins over the right to invoices. Someone with sales and
  // invoices gets two buttons, someone with sales alone gets only the one for a quotation, and
  // someone with invoices but not sales gets none. The count of returns is undefined until today
  // has loaded, and 0 once it has loaded without returns.
  return (
    <ModuleHub
      view="sales"
      testId="sales-workspace"
      icon={Receipt}
      title={salesHubText(lang, 'sales')}
      subtitle={salesHubText(lang, 'sales_sub')}
      actions={
        isCashier
          ? []
          : [
              ...(sells
                ? [
                    {
                      label: salesHubText(lang, 'new_invoice'),
                      icon: Plus,
                      // Opens the invoices view with its form, not the invoices tab of this hub,
                      // whereas the quotation button stays in the hub and merely changes the tab.
                      onClick: () => navigation.goTo('invoices', { openForm: true }),
                    },
                  ]
                : []),
              { label: salesHubText(lang, 'new_quote'), onClick: () => navigation.goTab('sales', { tab: 'quotes' }) },
            ]
      }
      groups={{
        over: { label: salesHubText(lang, 'over'), icon: LayoutDashboard },
        sell: { label: salesHubText(lang, 'sell'), icon: Receipt },
        plan: { label: salesHubText(lang, 'plan'), icon: Target },
        rep: { label: salesHubText(lang, 'rep'), icon: BarChart3 },
      }}
      screens={SALES_SCREENS}
      waiting={{ quotes: undecided, sreturns: today?.returns.length }}
    />
  )
}

/** The screens of customer relations. */
const CRM_SCREENS: HubScreens<'crm'> = {
  pipeline: lazyScreen(() => import('../../crm/directory/DirectoryMounts'), 'CustomersMount'),
  leads: lazyScreen(() => import('../../crm/leads/LeadsMount'), 'LeadsMount'),
  followups: lazyScreen(() => import('../../crm/leads/FollowUpsMount'), 'FollowUpsMount'),
  c360: lazyScreen(() => import('../../crm/customer360/Customer360Mount'), 'Customer360Mount'),
  statement: lazyScreen(() => import('../../sales/statement/CustomerStatementMount'), 'CustomerStatementMount'),
  crminsights: lazyScreen(() => import('../../crm/leads/CrmInsightsMount'), 'CrmInsightsMount'),
}

/** Customers, and those who may become some. */
export function CrmHub() {
  // The language is needed twice below: for this hub's own texts and for tabName, which supplies
  // the name of the statement tab.
  const { lang } = useLanguage()
  const { navigation } = useWorkspace()
  // No groups and no waiting are passed, so the tabs of this hub have neither branches nor counts
  // from here. The statement button takes its label from tabName and not from salesHubText, so a
  // new name for the tab reaches the button without a second edit.
  return (
    <ModuleHub
      view="crm"
      testId="crm-workspace"
      icon={Users}
      title={salesHubText(lang, 'crm')}
      subtitle={salesHubText(lang, 'crm_sub')}
      actions={[
        {
          label: salesHubText(lang, 'new_lead'),
          icon: Plus,
          // Leads to the list of leads without asking for a form, as the hint holds only the tab.
          onClick: () => navigation.goTab('crm', { tab: 'leads' }),
        },
        { label: tabName('crm', 'statement', lang), onClick: () => navigation.goTab('crm', { tab: 'statement' }) },
      ]}
      screens={CRM_SCREENS}
    />
  )
}

/** The screens of marketing. */
const MARKETING_SCREENS: HubScreens<'marketing'> = {
  mkdash: lazyScreen(() => import('../../marketing/dashboard/MarketingDashboardMount'), 'MarketingDashboardMount'),
  plans: lazyScreen(() => import('../../marketing/plans/PlansMount'), 'PlansMount'),
  campaigns: lazyScreen(() => import('../../marketing/campaigns/CampaignsMount'), 'CampaignsMount'),
  mkcal: lazyScreen(() => import('../../marketing/calendar/MarketingCalendar'), 'MarketingCalendar'),
  mkchan: lazyScreen(() => import('../../marketing/content/ContentMounts'), 'ChannelsMount'),
  mkcontent: lazyScreen(() => import('../../marketing/content/ContentMounts'), 'ContentCalendarMount'),
  mkassets: lazyScreen(() => import('../../marketing/content/ContentMounts'), 'CreativeAssetsMount'),
  mkcreative: lazyScreen(() => import('../../marketing/content/ContentMounts'), 'CreativeRequestsMount'),
  crminsights: lazyScreen(() => import('../../crm/leads/CrmInsightsMount'), 'CrmInsightsMount'),
}

/** Campaigns, and what they bring. */
export function MarketingHub() {
  const { lang } = useLanguage()
  const { navigation } = useWorkspace()
  // The group keys are internal names that also pick the text: mkd is both the key of the branch
  // and the key given to salesHubText. Renaming one means renaming it in the texts as well. Rights
  // aren't consulted here, so the button is the same for everybody who reaches the hub.
  return (
    <ModuleHub
      view="marketing"
      testId="marketing-workspace"
      icon={Megaphone}
      title={salesHubText(lang, 'marketing')}
      subtitle={salesHubText(lang, 'marketing_sub')}
      actions={[
        {
          label: salesHubText(lang, 'open_campaigns'),
          // Both the view and the tab are literal keys; campaigns has to remain a key of
          // MARKETING_SCREENS for the button to lead to a screen.
          onClick: () => navigation.goTab('marketing', { tab: 'campaigns' }),
        },
      ]}
      groups={{
        mkd: { label: salesHubText(lang, 'mkd'), icon: LayoutDashboard },
        mks: { label: salesHubText(lang, 'mks'), icon: Compass },
        mkt: { label: salesHubText(lang, 'mkt'), icon: Megaphone },
        mkb: { label: salesHubText(lang, 'mkb'), icon: Palette },
        mka: { label: salesHubText(lang, 'mka'), icon: Tags },
      }}
      screens={MARKETING_SCREENS}
    />
  )
}
