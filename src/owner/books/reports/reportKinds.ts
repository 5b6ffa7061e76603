/*
 * Names the platform's reports in both languages and tells which of them take a period and which a
 * quarter. The type of their keys ties other tables to this list: SOURCES in useReportFigures
 * won't compile until a new report has its entry there.
 */
import type { Bilingual } from '../../../foundation/text/language'

/** The reports of the books, in the order of their menu. */
export const PLATFORM_REPORT_KINDS = {
  pnl: { ar: 'الأرباح والخسائر الشهرية', en: 'Monthly profit & loss' },
  rev_plan: { ar: 'الإيراد حسب الباقة', en: 'Revenue by plan' },
  rev_customer: { ar: 'الإيراد حسب العميل', en: 'Revenue by customer' },
  exp_cat: { ar: 'المصروفات حسب الفئة', en: 'Expenses by category' },
  vat: { ar: 'ملخص ضريبة القيمة المضافة ربع السنوي', en: 'Quarterly VAT summary' },
  deferred: { ar: 'الإيراد المؤجّل', en: 'Deferred revenue' },
  sales_reg: { ar: 'سجل المبيعات (الفواتير)', en: 'Sales register (invoices)' },
  credit_reg: { ar: 'سجل الإشعارات الدائنة', en: 'Credit notes register' },
  exp_reg: { ar: 'سجل المصروفات التفصيلي', en: 'Detailed expense register' },
  vat_detail: { ar: 'تفاصيل ضريبة الربع (مخرجات ومدخلات)', en: 'Quarter VAT detail (output & input)' },
  cust_stmt: { ar: 'كشف حساب عميل', en: 'Customer statement' },
  sales_sum: { ar: 'تقرير المبيعات', en: 'Sales report' },
  income: { ar: 'قائمة الأرباح والخسائر', en: 'Income statement (profit & loss)' },
  trial: { ar: 'ميزان المراجعة', en: 'Trial balance' },
  partners_pack: { ar: 'تقرير الشركاء الشامل', en: 'Partners full report' },
} satisfies Record<string, Required<Bilingual>>
/**
 * Works because `satisfies` checks the texts without widening the keys to string.
 */
export type PlatformReportKind = keyof typeof PLATFORM_REPORT_KINDS

/** Those of a quarter, or of today, have no period. */
export const WITHOUT_PERIOD = new Set<PlatformReportKind>(['vat', 'vat_detail', 'deferred'])
/**
 * partners_pack is in this set only, since it reads months over the period and again over the
 * quarter; deferred is in the other only and takes neither.
 */
export const WITH_QUARTER = new Set<PlatformReportKind>(['vat', 'vat_detail', 'partners_pack'])
