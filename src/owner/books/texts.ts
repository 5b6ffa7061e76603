/*
 * Holds the wording of the platform's accounting screens, looked up by key. Unlike the report
 * names, which label their languages ar and en, a text here is a pair told apart by position
 * alone: Arabic first, then English.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * A swapped pair still compiles, since both halves are plain strings, and would show up only on
 * screen. The payable and refundable texts are separate keys because the wording changes with the
 * direction of the quarter's VAT, not just the amount.
 */
export const bookText = moduleTexts({
  title: ['محاسبة المنصة', 'Platform accounting'],
  tab_invoices: ['الفواتير', 'Invoices'],
  tab_subs: ['إيراد العملاء', 'Customer revenue'],
  tab_expenses: ['المصروفات', 'Expenses'],
  tab_reports: ['التقارير والضريبة', 'Reports & VAT'],
  tab_bank: ['المطابقة البنكية', 'Bank reconciliation'],
  tab_partners: ['الشركاء والأرباح', 'Partners & profit'],
  tab_export: ['التصدير للنظام المحاسبي', 'Accounting export'],
  tab_check: ['فحص التطابق', 'Reconciliation check'],

  hero_revenue: ['إيراد الشهر (صافي)', 'Revenue this month (net)'],
  hero_expenses: ['مصروفات الشهر (صافي)', 'Expenses this month (net)'],
  hero_profit: ['ربح الشهر', 'Profit this month'],
  hero_outstanding: ['فواتير غير محصّلة', 'Outstanding invoices'],
  hero_payable: ['ضريبة الربع المستحقة', 'VAT payable this quarter'],
  hero_refundable: ['ضريبة الربع المستردة', 'VAT refundable this quarter'],
  deferred: ['إيراد مؤجّل (غير مستحق بعد)', 'Deferred revenue'],
  search_customer: ['بحث بالاسم أو البريد', 'Search name or e-mail'],
  customer: ['العميل', 'Customer'],
  last_invoice: ['آخر فاتورة', 'Last invoice'],
  paid_total: ['إجمالي المدفوع', 'Paid total'],
  sql_missing: [
    'جداول المحاسبة غير موجودة بعد: نفّذ ملف الفواتير (40) في Supabase.',
    'Accounting tables are missing: run SQL file 40 in Supabase.',
  ],
})
