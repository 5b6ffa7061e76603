/*
 * Holds the wording of the notes screen as pairs, Arabic first and English second, one pair for
 * each key.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Position alone tells the languages apart, so a new key needs both texts in this order.
 */
export const notesText = moduleTexts({
  notes: ['الإشعارات', 'Notes'],
  credits: ['الإشعارات الدائنة (مرتجعات/خصومات)', 'Credit notes (returns/discounts)'],
  debits: ['الإشعارات المدينة', 'Debit notes'],
  issued_from: [
    'تُصدر الإشعارات من نافذة الفاتورة فقط، لتبقى الفاتورة الأصلية دون تغيير (ZATCA).',
    'Notes are issued from the invoice window only, so the original invoice stays immutable (ZATCA).',
  ],
  none: ['لا توجد إشعارات بعد — أصدرها من داخل الفاتورة', 'No notes yet — issue them from inside an invoice'],

  all: ['الكل', 'All'],
  credit: ['دائن', 'Credit'],
  debit: ['مدين', 'Debit'],

  number: ['الرقم', 'No.'],
  type: ['النوع', 'Type'],
  invoice: ['الفاتورة الأصلية', 'Original invoice'],
  customer: ['العميل', 'Customer'],
  date: ['التاريخ', 'Date'],
  amount: ['المبلغ', 'Amount'],
  reason: ['السبب', 'Reason'],
})
