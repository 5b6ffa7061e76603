import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'
import type { MatchResult } from './purchaseMatch'

/** What the match of orders with their bills says; findings by their code. */
export const matchText = moduleTexts({
  title: [
    'المطابقة الثلاثية: أمر الشراء ↔ الاستلام ↔ فاتورة المورد',
    'Three-way match: PO ↔ receipt ↔ supplier invoice',
  ],
  hint: [
    'التسامح: السعر ±2%، الكمية بلا زيادة. الاستلام مسجَّل على مستوى الأمر (مستلم/غير مستلم). لربط فاتورة بأمر استخدم «تحويل إلى فاتورة مشتريات» من الأمر.',
    'Tolerance: price ±2%, no extra quantity. Receipt is recorded per order (received / not). Link an invoice to an order with "Convert to purchase invoice" from the order.',
  ],
  link_not_ready: [
    'ربط الفاتورة بأمر الشراء غير مفعّل بعد في قاعدة البيانات (نفّذ ترحيل po_number)؛ سيظهر الاستلام فقط.',
    'Invoice-to-PO link is not enabled in the database yet (run the po_number migration); only receipt is shown.',
  ],
  none: ['لا توجد أوامر شراء', 'No purchase orders'],
  order: ['أمر الشراء', 'Purchase order'],
  ordered: ['قيمة الأمر', 'Ordered'],
  billed: ['المفوتر', 'Billed'],
  status: ['الحالة', 'Status'],
  findings: ['الملاحظات', 'Findings'],
  ready: ['جاهز للدفع', 'Ready to pay'],
  billed_qty_exceeds_order: ['كمية الفاتورة تتجاوز الأمر', 'Invoice quantity exceeds order'],
  price_variance: ['فرق السعر', 'Price variance'],
  billed_before_receipt: ['فاتورة قبل الاستلام', 'Billed before receipt'],
  billed_item_not_in_order: ['صنف خارج الأمر', 'Item not on the order'],
})

export const MATCH_STATUSES: StatusTable<MatchResult['status']> = {
  open: { ar: 'مفتوح', en: 'Open', tone: 'none' },
  awaiting_invoice: { ar: 'بانتظار الفاتورة', en: 'Awaiting invoice', tone: 'none' },
  matched: { ar: 'مطابق', en: 'Matched', tone: 'good' },
  partially_billed: { ar: 'مفوتر جزئيًا', en: 'Partly billed', tone: 'none' },
  exception: { ar: 'استثناء', en: 'Exception', tone: 'risk' },
}
