import { moduleTexts } from '../../../foundation/text/moduleTexts'

export const checkText = moduleTexts({
  title: ['فحص تطابق الحسابات', 'Reconciliation check'],
  document: ['فحص تطابق الحسابات', 'Accounting reconciliation check'],
  run: ['إعادة الفحص', 'Run again'],
  not_run: ['نفّذ ملف السلامة المحاسبية (44) في Supabase.', 'Run SQL file 44 (accounting integrity) in Supabase.'],
  errors_found: [
    '{n:فحص فاشل واحد يحتاج|فحصان فاشلان يحتاجان|# فحوص فاشلة تحتاج|# فحصاً فاشلاً يحتاج|# فحص فاشل يحتاج} إصلاحاً',
    '{n:# failing check needs|# failing checks need} fixing',
  ],
  reviews_found: ['لا أخطاء، و{n} للمراجعة', 'No errors, {n} to review'],
  all_passed: ['كل الفحوصات سليمة', 'All checks passed'],
  errors: ['أخطاء', 'Errors'],
  reviews: ['للمراجعة', 'To review'],
  results: ['نتائج الفحص', 'Check results'],
  check: ['الفحص', 'Check'],
  count: ['العدد', 'Count'],
  amount: ['الفرق / المبلغ', 'Difference / amount'],
  amount_sar: ['الفرق / المبلغ (ر.س)', 'Difference / amount (SAR)'],
})

export const CHECK_LABELS = moduleTexts({
  paid_invoice_without_revenue: ['فواتير مدفوعة بلا قيد دفعة', 'Paid invoices with no payment entry'],
  paid_invoice_amount_differs: [
    'فواتير مدفوعة يختلف مبلغها عن الدفعة',
    'Paid invoices whose amount differs from the payment',
  ],
  credit_exceeds_invoice: ['إشعارات دائنة تتجاوز الفاتورة', 'Credit notes above the invoice'],
  vat_before_effective_date: ['ضريبة قبل تاريخ التسجيل', 'VAT before the registration date'],
  payments_without_invoice: ['دفعات بلا فاتورة ضريبية', 'Payments without a tax invoice'],
  matched_line_entry_missing: ['سطور بنكية مطابَقة لقيد محذوف', 'Matched bank lines with a missing entry'],
  matched_line_amount_differs: ['سطور بنكية يختلف مبلغها عن القيد', 'Matched bank lines whose amount differs'],
  bank_lines_unmatched: ['سطور كشف لم تُطابَق بعد', 'Statement lines not matched yet'],
  partner_shares_not_100: ['حصص الشركاء النشطين ≠ 100%', 'Active partner shares are not 100%'],
  closed_period_vs_ledger: ['فترات مقفلة تختلف عن حساب الشركاء', 'Closed periods differing from partner accounts'],
  expense_vat_above_amount: ['مصروفات ضريبتها أكبر من مبلغها', 'Expenses with VAT above the amount'],
})
