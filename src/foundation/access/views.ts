import {
  BarChart3,
  Boxes,
  Briefcase,
  Building,
  Building2,
  ChartLine,
  ChefHat,
  CircleHelp,
  ClipboardList,
  Clock,
  Coins,
  Factory,
  FileText,
  Globe,
  HardHat,
  Home,
  Landmark,
  LayoutDashboard,
  type LucideIcon,
  Megaphone,
  NotebookText,
  PiggyBank,
  Receipt,
  Settings,
  ShoppingBag,
  ShoppingCart,
  Stethoscope,
  Store,
  Target,
  Truck,
  Users,
  Wallet,
  Wrench,
} from 'lucide-react'
import type { TextKey } from '../text/dictionary'

/** Every view of the web app with its icon; a view's label is the text of "nav_" and its key. */
export const VIEW_ICONS = {
  hub: Home,
  requests: ClipboardList,
  dashboard: LayoutDashboard,
  invoices: FileText,
  purchases: ShoppingCart,
  inventory: Boxes,
  scm: Truck,
  journal: NotebookText,
  expenses: Wallet,
  fixed_assets: Wrench,
  petty_cash: Coins,
  cost_centers: Target,
  treasury_bank: Landmark,
  sales: ShoppingBag,
  crm: Users,
  pos: Receipt,
  branches: Store,
  marketing: Megaphone,
  ecom: Globe,
  ecom_fin: PiggyBank,
  manufacturing: Factory,
  restaurant: ChefHat,
  contracting: HardHat,
  clinic: Stethoscope,
  realestate: Building,
  stakeholders: Users,
  projects: Briefcase,
  hr: Users,
  debtaging: Clock,
  profitloss: ChartLine,
  reports: BarChart3,
  settings: Settings,
  guide: CircleHelp,
} satisfies Record<string, LucideIcon>

export type ViewKey = keyof typeof VIEW_ICONS

export interface NavView {
  key: ViewKey
  labelKey: `nav_${ViewKey}`
  icon: LucideIcon
}

export const NAV_VIEWS: NavView[] = (Object.keys(VIEW_ICONS) as ViewKey[]).map(key => ({
  key,
  labelKey: `nav_${key}`,
  icon: VIEW_ICONS[key],
}))

export interface NavGroup {
  /** Also the key of its name. */
  key: Extract<TextKey, `navgrp_${string}`>
  emoji: string
  icon: LucideIcon
  children: ViewKey[]
  sub?: { ar: string; en: string }
}

export const NAV_GROUPS: NavGroup[] = [
  {
    key: 'navgrp_finance',
    emoji: '📊',
    icon: BarChart3,
    children: ['dashboard', 'journal', 'ecom_fin', 'expenses', 'petty_cash', 'cost_centers', 'profitloss', 'debtaging'],
    sub: { en: 'Accounting, treasury, tax, financial reports', ar: 'المحاسبة، الخزينة، الضرائب، التقارير المالية' },
  },
  { key: 'navgrp_treasury', emoji: '🏦', icon: Landmark, children: ['treasury_bank'] },
  {
    key: 'navgrp_sales',
    emoji: '🛍️',
    icon: ShoppingBag,
    children: ['sales', 'invoices'],
    sub: { en: 'Quotes, sales, invoices and collection', ar: 'عروض الأسعار، المبيعات، الفواتير والتحصيل' },
  },
  {
    key: 'navgrp_pos',
    emoji: '🧾',
    icon: Receipt,
    children: ['pos'],
    sub: {
      en: 'Multiple registers, daily and monthly reports, bank deposit reconciliation',
      ar: 'نقاط البيع المتعددة، التقارير اليومية والشهرية، ومطابقة الإيداع البنكي',
    },
  },
  {
    key: 'navgrp_branches',
    emoji: '🏬',
    icon: Store,
    children: ['branches'],
    sub: { en: 'Branches, warehouses and distribution centres', ar: 'الفروع والمستودعات ومراكز التوزيع' },
  },
  {
    key: 'navgrp_crm',
    emoji: '🤝',
    icon: Users,
    children: ['crm'],
    sub: { en: 'Customers, deals, follow-ups, statements', ar: 'العملاء، الفرص، المتابعات، كشوف الحساب' },
  },
  {
    key: 'navgrp_purchasing',
    emoji: '🛒',
    icon: ShoppingCart,
    children: ['scm', 'purchases'],
    sub: {
      en: 'Suppliers, requests, purchase orders and bills',
      ar: 'الموردون، طلبات الشراء، أوامر الشراء وفواتير الموردين',
    },
  },
  {
    key: 'navgrp_scm',
    emoji: '📦',
    icon: Truck,
    children: ['inventory'],
    sub: {
      en: 'Inventory, warehouses, transport, supply and distribution',
      ar: 'المخزون، المستودعات، النقل، التوريد والتوزيع',
    },
  },
  {
    key: 'navgrp_ecom',
    emoji: '🌐',
    icon: Globe,
    children: ['ecom'],
    sub: {
      en: 'Online stores: API keys, published products, incoming orders and gold prices',
      ar: 'المتاجر الإلكترونية: مفاتيح الربط، المنتجات المنشورة، الطلبات الواردة وأسعار الذهب',
    },
  },
  {
    key: 'navgrp_clinic',
    emoji: '🩺',
    icon: Stethoscope,
    children: ['clinic'],
    sub: { en: 'Appointments, patients, doctors and services', ar: 'المواعيد والمرضى والأطباء والخدمات' },
  },
  {
    key: 'navgrp_realestate',
    emoji: '🏢',
    icon: Building,
    children: ['realestate'],
    sub: { en: 'Properties, units, leases and collection', ar: 'العقارات والوحدات والعقود والتحصيل' },
  },
  {
    key: 'navgrp_stakeholders',
    emoji: '🤝',
    icon: Users,
    children: ['stakeholders'],
    sub: {
      en: 'Owners, partners, shareholders: percentages, accounts, profits and reports',
      ar: 'الملاك والشركاء والمساهمون: النسب والحسابات والأرباح والتقارير',
    },
  },
  {
    key: 'navgrp_contracting',
    emoji: '🧱',
    icon: HardHat,
    children: ['contracting'],
    sub: { en: 'Bill of quantities, certificates and retention', ar: 'جدول الكميات والمستخلصات والمحتجزات' },
  },
  {
    key: 'navgrp_restaurant',
    emoji: '🍽️',
    icon: ChefHat,
    children: ['restaurant'],
    sub: { en: 'Menu, recipes, tables and orders', ar: 'قائمة الطعام والوصفات والطاولات والطلبات' },
  },
  {
    key: 'navgrp_manufacturing',
    emoji: '🏭',
    icon: Factory,
    children: ['manufacturing'],
    sub: {
      en: 'Bills of materials, production orders, actual cost and scrap',
      ar: 'قوائم المواد وأوامر الإنتاج والتكلفة الفعلية والهدر',
    },
  },
  {
    key: 'navgrp_hr',
    emoji: '👥',
    icon: Users,
    children: ['hr'],
    sub: {
      en: 'Employees, payroll, attendance, leave, recruitment, development',
      ar: 'الموظفون، الرواتب، الحضور، الإجازات، التوظيف والتطوير',
    },
  },
  {
    key: 'navgrp_projects',
    emoji: '🏗️',
    icon: Briefcase,
    children: ['projects'],
    sub: { en: 'Projects, tasks and costs', ar: 'المشاريع، المهام، والتكاليف' },
  },
  {
    key: 'navgrp_marketing',
    emoji: '📣',
    icon: Megaphone,
    children: ['marketing'],
    sub: {
      en: 'Campaigns, marketing spend and return per channel',
      ar: 'الحملات والإنفاق التسويقي وعائد كل قناة',
    },
  },
  {
    key: 'navgrp_assets',
    emoji: '🏢',
    icon: Building2,
    children: ['fixed_assets'],
    sub: {
      en: 'Fixed assets, depreciation and maintenance requests',
      ar: 'الأصول الثابتة وإهلاكها وطلبات الصيانة',
    },
  },
  {
    key: 'navgrp_reports',
    emoji: '📈',
    icon: ChartLine,
    children: ['reports'],
    sub: {
      en: 'Operational and financial reports and indicators',
      ar: 'التقارير التشغيلية والمالية والمؤشرات',
    },
  },
  {
    key: 'navgrp_settings',
    emoji: '🛠️',
    icon: Settings,
    children: ['settings'],
    sub: {
      en: 'Company, branches, users and permissions',
      ar: 'بيانات المنشأة، الفروع، المستخدمون والصلاحيات',
    },
  },
]

/** What every signed-in user may open. */
export const BASE_VIEWS: ViewKey[] = ['hub', 'requests']
/** Grantable, but in no group. */
const EXTRA_VIEWS: ViewKey[] = ['guide']
/** Every view that can be granted, in the order of the groups. */
export const ALL_VIEWS: ViewKey[] = [...new Set([...NAV_GROUPS.flatMap(group => group.children), ...EXTRA_VIEWS])]

/** The views that the one finance ledger hub serves, each at its own tab. */
export const JOURNAL_FAMILY_VIEWS: ViewKey[] = [
  'journal',
  'expenses',
  'treasury_bank',
  'fixed_assets',
  'petty_cash',
  'cost_centers',
]
/** Reached through the journal only. */
export const HIDDEN_NAV_LEAVES: ViewKey[] = ['expenses', 'petty_cash', 'cost_centers', 'treasury_bank']

/**
 * Whether the screen of a view may be shown. The finance ledger opens for any of its six views; the till is a tab of sales,
 * the only one there for cashiers.
 */
export function mayShow(view: ViewKey, allowedViews: readonly string[]): boolean {
  if (view === 'hub') return true
  const family = JOURNAL_FAMILY_VIEWS.includes(view)
    ? JOURNAL_FAMILY_VIEWS
    : view === 'sales'
      ? ['sales', 'pos']
      : [view]
  return family.some(key => allowedViews.includes(key))
}

/** The children of a group that show as entries of their own for a user. */
export function navGroupLeaves(group: NavGroup, allowedViews: readonly string[]): ViewKey[] {
  return group.children.filter(view => {
    if (view === 'journal') return JOURNAL_FAMILY_VIEWS.some(key => allowedViews.includes(key))
    return !HIDDEN_NAV_LEAVES.includes(view) && allowedViews.includes(view)
  })
}
