import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the match of orders with their bills says; findings and statuses by their code. */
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
  open: ['مفتوح', 'Open'],
  awaiting_invoice: ['بانتظار الفاتورة', 'Awaiting invoice'],
  matched: ['مطابق', 'Matched'],
  partially_billed: ['مفوتر جزئيًا', 'Partly billed'],
  exception: ['استثناء', 'Exception'],
  billed_qty_exceeds_order: ['كمية الفاتورة تتجاوز الأمر', 'Invoice quantity exceeds order'],
  price_variance: ['فرق السعر', 'Price variance'],
  billed_before_receipt: ['فاتورة قبل الاستلام', 'Billed before receipt'],
  billed_item_not_in_order: ['صنف خارج الأمر', 'Item not on the order'],
})
