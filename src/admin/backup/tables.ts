import type { TableName, Tables } from '../../foundation/backend/schema'

/** The tables that sheets of their own are made of. */
export const MAIN_BACKUP_TABLES = {
  cashbox: 'cashbox',
  invoices: 'invoices',
  invoiceNotes: 'invoice_notes',
  inventory: 'inventory',
  inventoryTransfers: 'inventory_transfers',
  employees: 'employees',
  payroll: 'payroll',
  attendance: 'attendance',
  hrRequests: 'hr_requests',
  purchases: 'purchases',
  purchaseOrders: 'purchase_orders',
  expenses: 'expenses',
  customers: 'customers',
  suppliers: 'suppliers',
  bankAccounts: 'bank_accounts',
  crmDeals: 'crm_deals',
} satisfies Record<string, TableName>

type MainTables = typeof MAIN_BACKUP_TABLES
export type MainKey = keyof MainTables
export type MainRows = { [Key in MainKey]: Tables[MainTables[Key]][] }

/** The tables that are taken along column by column, with what their sheets are called. */
export const EXTRA_TABLES: [table: string, ar: string, en: string][] = [
  ['journal_entries', 'القيود المحاسبية', 'Journal Entries'],
  ['journal_lines', 'سطور القيود', 'Journal Lines'],
  ['chart_accounts', 'دليل الحسابات', 'Chart of Accounts'],
  ['cash_vouchers', 'سندات القبض والصرف', 'Cash Vouchers'],
  ['cheques', 'الشيكات', 'Cheques'],
  ['supplier_payments', 'مدفوعات الموردين', 'Supplier Payments'],
  ['fixed_assets', 'الأصول الثابتة', 'Fixed Assets'],
  ['depreciation_runs', 'سجل الإهلاك', 'Depreciation'],
  ['cost_centers', 'مراكز التكلفة', 'Cost Centers'],
  ['budgets', 'الميزانيات', 'Budgets'],
  ['petty_cash_custodies', 'عهد الصندوق الصغير', 'Petty Custodies'],
  ['petty_cash_claims', 'مطالبات العهد', 'Petty Claims'],
  ['year_closings', 'إقفال السنة', 'Year Closings'],
  ['exchange_rates', 'أسعار الصرف', 'Exchange Rates'],
  ['sales_quotes', 'عروض الأسعار', 'Quotes'],
  ['sales_orders', 'أوامر البيع', 'Sales Orders'],
  ['sales_deliveries', 'تسليمات البيع', 'Deliveries'],
  ['sales_returns', 'مرتجعات المبيعات', 'Sales Returns'],
  ['price_lists', 'قوائم الأسعار', 'Price Lists'],
  ['sales_targets', 'أهداف المبيعات', 'Sales Targets'],
  ['customer_activities', 'أنشطة العملاء', 'Customer Activities'],
  ['goods_receipts', 'استلام البضائع', 'Goods Receipts'],
  ['purchase_returns', 'مرتجعات المشتريات', 'Purchase Returns'],
  ['purchase_requisitions', 'طلبات الشراء', 'Requisitions'],
  ['stocktakes', 'الجرد الفعلي', 'Stocktakes'],
  ['supplier_evaluations', 'تقييم الموردين', 'Supplier Evaluations'],
  ['employee_contracts', 'عقود الموظفين', 'Contracts'],
  ['branches', 'الفروع', 'Branches'],
  ['warehouses', 'المستودعات', 'Warehouses'],
  ['stk_parties', 'أصحاب المصلحة', 'Stakeholders'],
  ['stk_shares', 'نسب أصحاب المصلحة', 'Stakeholder Shares'],
  ['stk_ledger', 'حسابات أصحاب المصلحة', 'Stakeholder Ledger'],
  ['stk_periods', 'فترات الأرباح', 'Profit Periods'],
  ['stk_assets', 'ممتلكات أصحاب المصلحة', 'Stakeholder Assets'],
  ['stk_contracts', 'عقود أصحاب المصلحة', 'Stakeholder Contracts'],
  ['projects', 'المشاريع', 'Projects'],
  ['project_tasks', 'مهام المشاريع', 'Project Tasks'],
  ['project_time_entries', 'ساعات المشاريع', 'Time Entries'],
]
