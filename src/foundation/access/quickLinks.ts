import type { ScreenHint } from '../kit/navHints'
import { mayShow, type ViewKey } from './views'

/** An entry of the sidebar that opens one tab of a module. */
export interface QuickLink {
  tab: string
  ar: string
  en: string
  /** Locked unless one of these views is allowed. */
  need?: ViewKey[]
  /** The view to open instead of the leaf's own. */
  to?: ViewKey
  /** What to tell the view instead of the tab. */
  hint?: ScreenHint
}

export const QUICK_LINKS: Record<string, QuickLink[]> = {
  sales: [
    { tab: 'dashboard', en: 'Sales dashboard', ar: 'لوحة المبيعات' },
    { tab: 'pos', en: 'Point of sale', ar: 'نقطة البيع', need: ['pos', 'invoices'] },
    { tab: 'quotes', en: 'Quotes', ar: 'عروض الأسعار' },
    { tab: 'orders', en: 'Sales orders', ar: 'أوامر البيع' },
    { tab: 'invoices', en: 'Invoices', ar: 'الفواتير', need: ['invoices'] },
    {
      tab: 'archive',
      en: 'Invoice archive',
      ar: 'أرشيف الفواتير',
      need: ['invoices'],
      // The list of invoices holds the old ones too.
      hint: { tab: 'invoices' },
    },
    { tab: 'notes', en: 'Credit & debit notes', ar: 'الإشعارات الدائنة والمدينة', need: ['invoices'] },
    { tab: 'recurring', en: 'Recurring invoices', ar: 'الفواتير المتكررة', need: ['invoices'] },
    { tab: 'installments', en: 'Installments', ar: 'الأقساط', need: ['invoices'] },
    { tab: 'sreturns', en: 'Sales returns', ar: 'مرتجعات المبيعات', need: ['invoices'] },
    { tab: 'targets', en: 'Targets', ar: 'الأهداف', need: ['invoices'] },
    { tab: 'commissions', en: 'Commission statements', ar: 'كشوف العمولات', need: ['invoices'] },
    { tab: 'prices', en: 'Price lists', ar: 'قوائم الأسعار', need: ['invoices'] },
    { tab: 'reports', en: 'Sales report', ar: 'تقرير المبيعات', need: ['invoices'] },
  ],
  crm: [
    { tab: 'pipeline', en: 'Pipeline', ar: 'مسار الفرص' },
    { tab: 'leads', en: 'Leads', ar: 'العملاء المحتملون' },
    { tab: 'followups', en: 'Follow-ups', ar: 'المتابعات' },
    { tab: 'c360', en: 'Customer 360', ar: 'ملف العميل 360' },
    { tab: 'statement', en: 'Customer statement', ar: 'كشف حساب عميل' },
    { tab: 'crminsights', en: 'CRM reports', ar: 'تقارير CRM' },
  ],
  marketing: [
    { tab: 'campaigns', en: 'Marketing campaigns', ar: 'الحملات التسويقية' },
    { tab: 'crminsights', en: 'Channel & source performance', ar: 'أداء القنوات ومصادر العملاء' },
  ],
  projects: [
    { tab: 'portfolio', en: 'Portfolio', ar: 'محفظة المشاريع' },
    { tab: 'new', en: 'New project', ar: 'مشروع جديد' },
  ],
  scm: [
    { tab: 'dashboard', en: 'Procurement dashboard', ar: 'لوحة المشتريات' },
    { tab: 'sourcing', en: 'Sourcing requests', ar: 'طلبات التوريد' },
    { tab: 'orders', en: 'Purchase orders', ar: 'أوامر الشراء' },
    { tab: 'bills', en: 'Supplier bills', ar: 'فواتير الموردين', need: ['purchases'] },
    { tab: 'match', en: 'Invoice matching', ar: 'مطابقة الفواتير' },
    { tab: 'directory', en: 'Supplier directory', ar: 'دليل الموردين' },
    { tab: 'suppliers', en: 'Supplier evaluation', ar: 'تقييم الموردين' },
    { tab: 'perf', en: 'Supplier performance', ar: 'أداء الموردين' },
    { tab: 'payables', en: 'Supplier payables', ar: 'مدفوعات الموردين', need: ['purchases'] },
    { tab: 'reports', en: 'Procurement report', ar: 'تقرير المشتريات', need: ['purchases'] },
  ],
  inventory: [
    { tab: 'dash', en: 'Inventory dashboard', ar: 'لوحة المخزون' },
    { tab: 'low', en: 'Low-stock alerts', ar: 'تنبيهات نقص المخزون' },
    { tab: 'items', en: 'Item register', ar: 'سجل الأصناف' },
    { tab: 'stock', en: 'Stock by warehouse', ar: 'المخزون الحالي حسب المستودع', to: 'scm' },
    { tab: 'reorder', en: 'Reorder levels', ar: 'حدود إعادة الطلب', to: 'scm' },
    { tab: 'abc', en: 'ABC analysis', ar: 'تصنيف ABC', to: 'scm' },
  ],
  logistics: [
    { tab: 'shipments', en: 'Shipments & customs', ar: 'الشحنات والجمارك' },
    { tab: 'tower', en: 'Control tower', ar: 'برج المراقبة' },
    { tab: 'replenish', en: 'Replenishment & distribution plan', ar: 'خطة إعادة الطلب والتوزيع' },
  ],
  fixed_assets: [
    {
      tab: 'fixed_assets',
      en: 'Asset register & depreciation',
      ar: 'سجل الأصول الثابتة والإهلاك',
      need: ['fixed_assets'],
      to: 'journal',
    },
    {
      tab: 'maintenance',
      en: 'Maintenance request',
      ar: 'طلب صيانة',
      to: 'requests',
      hint: { newType: 'maintenance' },
    },
  ],
  warehouses: [
    { tab: 'transfers', en: 'Warehouse transfers', ar: 'التحويلات بين المستودعات' },
    { tab: 'stock', en: 'Current stock', ar: 'المخزون الحالي' },
    { tab: 'stocktake', en: 'Stocktake', ar: 'الجرد الدوري' },
    { tab: 'receipts', en: 'Receipt checks', ar: 'فحص الاستلام' },
    { tab: 'preturns', en: 'Purchase returns', ar: 'مرتجعات المشتريات' },
    { tab: 'reorder', en: 'Reorder levels', ar: 'حدود إعادة الطلب' },
    { tab: 'lots', en: 'Lots & expiry', ar: 'الدفعات والصلاحية' },
    { tab: 'serials', en: 'Serial numbers', ar: 'الأرقام التسلسلية' },
  ],
  journal: [
    { tab: 'journal', en: 'Journal entries', ar: 'قيود اليومية', need: ['journal'] },
    { tab: 'controls', en: 'Financial controls', ar: 'الضوابط المالية والتجميع', need: ['journal'] },
    { tab: 'cashbox', en: 'Cashbox', ar: 'الصندوق', need: ['journal', 'treasury_bank'] },
    { tab: 'vaults', en: 'Vaults', ar: 'الخزائن', need: ['treasury_bank'] },
    { tab: 'banks', en: 'Banks', ar: 'البنوك', need: ['treasury_bank'] },
    { tab: 'sync', en: 'Bank sync', ar: 'الربط والمزامنة البنكية', need: ['treasury_bank'] },
    { tab: 'expenses', en: 'Expenses', ar: 'المصروفات', need: ['expenses'] },
    { tab: 'fixed_assets', en: 'Fixed assets', ar: 'الأصول الثابتة', need: ['fixed_assets'] },
    { tab: 'petty_cash', en: 'Petty cash', ar: 'العهد النقدية', need: ['petty_cash'] },
    { tab: 'cost_centers', en: 'Cost centres', ar: 'مراكز التكلفة', need: ['cost_centers'] },
    { tab: 'budgets', en: 'Budgets', ar: 'الميزانيات', need: ['expenses', 'cost_centers'] },
    { tab: 'cheques', en: 'Cheques', ar: 'الشيكات', need: ['treasury_bank', 'journal'] },
  ],
  reports: [
    { tab: 'sales', en: 'Sales report', ar: 'تقرير المبيعات' },
    { tab: 'purchases', en: 'Purchases report', ar: 'تقرير المشتريات' },
    { tab: 'inventory', en: 'Inventory count', ar: 'جرد المخزون' },
    { tab: 'payroll', en: 'Payroll report', ar: 'تقرير الرواتب' },
    { tab: 'pl', en: 'Profit & Loss', ar: 'الأرباح والخسائر' },
    { tab: 'vat', en: 'VAT return', ar: 'الإقرار الضريبي (VAT)' },
    { tab: 'trial_balance', en: 'Trial balance', ar: 'ميزان المراجعة' },
    { tab: 'financials', en: 'Financial statements', ar: 'القوائم المالية' },
  ],
  hr: [
    { tab: 'dashboard', en: 'HR dashboard', ar: 'لوحة المعلومات' },
    { tab: 'list', en: 'Employees', ar: 'الموظفون' },
    { tab: 'attendance', en: 'Attendance', ar: 'الحضور والغياب' },
    { tab: 'payroll', en: 'Payroll', ar: 'الرواتب' },
    { tab: 'payslips', en: 'Payslips', ar: 'قسائم الرواتب' },
    { tab: 'leave', en: 'Leave', ar: 'الإجازات' },
    { tab: 'recruitment', en: 'Recruitment', ar: 'التوظيف والوظائف' },
    { tab: 'requests', en: 'Admin requests', ar: 'الطلبات الإدارية' },
    { tab: 'contracts', en: 'Contracts', ar: 'العقود' },
    { tab: 'custody', en: 'Custody & assets', ar: 'العهد والأصول المسلّمة' },
    { tab: 'performance', en: 'Performance', ar: 'الأداء' },
    { tab: 'training', en: 'Training', ar: 'التدريب' },
    { tab: 'offboarding', en: 'Offboarding', ar: 'نهاية الخدمة وإخلاء الطرف' },
    { tab: 'liabilities', en: 'EOSB & GOSI', ar: 'مستحقات نهاية الخدمة (EOSB / GOSI)' },
  ],
  requests: [
    { tab: 'dashboard', en: 'Requests dashboard', ar: 'لوحة الطلبات' },
    { tab: 'mine', en: 'My requests', ar: 'طلباتي' },
    { tab: 'approvals', en: 'Awaiting my approval', ar: 'بانتظار موافقتي' },
    { tab: 'all', en: 'All requests', ar: 'كل الطلبات' },
    { tab: 'fulfil', en: 'Fulfilment', ar: 'تنفيذ الطلبات الموافق عليها' },
    { tab: 'verify', en: 'Verify a document', ar: 'التحقق من مستند' },
  ],
  settings: [
    { tab: 'company', en: 'Company details', ar: 'بيانات المنشأة' },
    { tab: 'org', en: 'Organisation: branches & warehouses', ar: 'الهيكل التنظيمي: الفروع والمستودعات' },
    { tab: 'audit', en: 'Company audit log', ar: 'سجل تدقيق الشركة' },
    { tab: 'backup', en: 'Backup', ar: 'النسخ الاحتياطي' },
    { tab: 'lock', en: 'Accounting period lock', ar: 'قفل الفترة المحاسبية' },
  ],
}

/** The view behind an entry of the sidebar; two of them are parts of purchasing. */
export const viewOfLeaf = (leaf: string): ViewKey =>
  leaf === 'warehouses' || leaf === 'logistics' ? 'scm' : (leaf as ViewKey)

/** The quick links of a leaf, each with whether the user's rights lock it: its own, or those to the view that it opens. */
export function quickLinks(leaf: string, allowedViews: readonly string[]): (QuickLink & { locked: boolean })[] {
  return (QUICK_LINKS[leaf] ?? []).map(link => ({
    ...link,
    locked:
      !mayShow(link.to ?? viewOfLeaf(leaf), allowedViews) ||
      (!!link.need && !link.need.some(view => allowedViews.includes(view))),
  }))
}
