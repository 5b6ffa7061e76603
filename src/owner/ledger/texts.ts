import { addRefusals } from '../../foundation/forms/saveMessages'
import type { Bilingual } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const ledgerText = moduleTexts({
  revenue: ['الإيرادات', 'Revenue'],
  expenses: ['المصروفات', 'Expenses'],
  add_revenue: ['تسجيل إيراد', 'Record revenue'],
  add_expense: ['تسجيل مصروف', 'Record expense'],
  date: ['التاريخ', 'Date'],
  method: ['طريقة الدفع', 'Payment method'],
  category: ['الفئة', 'Category'],
  description: ['البيان', 'Description'],
  amount: ['المبلغ بالـ SAR', 'Amount (SAR)'],
  amount_wrong: ['أدخل مبلغاً صحيحاً أكبر من صفر', 'Enter a valid amount greater than zero'],
  auto: ['آلي', 'auto'],
  immutable: ['سجل آلي من بوابة الدفع لا يُحذف', 'Automatic gateway record — cannot be deleted'],
  deleted: ['تم الحذف', 'Deleted'],
  none: ['لا توجد سجلات', 'No records'],

  provider_payment_stays: ['سجل آلي من بوابة الدفع لا يُحذف', 'Automatic gateway record — cannot be deleted'],
  invoiced_payment_stays: [
    'لهذه الدفعة فاتورة ضريبية فلا تُحذف؛ تُلغى بإشعار دائن',
    'A tax invoice records this payment, so it stays. A credit note takes it back',
  ],
  paid_ahead: ['لا يُسجَّل شيء بتاريخ لم يحِن بعد: {value}', 'Nothing can be recorded for a day to come: {value}'],
  payment_is_gone: ['حُذفت هذه الدفعة في هذه الأثناء', 'This payment was deleted meanwhile'],
})
addRefusals(ledgerText, 'provider_payment_stays', 'invoiced_payment_stays', 'payment_is_gone', 'paid_ahead')

/** How the operator is paid where no provider does it for him. */
export const PAYMENT_METHODS: Record<'bank_transfer' | 'cash' | 'other', Required<Bilingual>> = {
  bank_transfer: { ar: 'تحويل بنكي', en: 'Bank transfer' },
  cash: { ar: 'نقداً', en: 'Cash' },
  other: { ar: 'أخرى', en: 'Other' },
}
