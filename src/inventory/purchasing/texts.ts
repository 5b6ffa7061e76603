import { addRefusals } from '../../foundation/kit/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What orders and suppliers' bills say beside the shared dictionary. */
export const purchasingText = moduleTexts({
  net: ['قبل الضريبة', 'Net of VAT'],
  vat: ['ضريبة المدخلات', 'Input VAT'],
  freight_booked: [
    'دخلت هذه المصاريف في تكلفة الأصناف عند استلامها، وتُسجَّل هنا مبلغاً مدفوعاً فقط.',
    'This cost went into the items when they were received. Here it is only booked as money.',
  ],
  goods_received: [
    'دخلت البضاعة المخزون عند الاستلام، وهذه الفاتورة تسجّل المبلغ فقط.',
    'The goods came into stock when they were received. This bill books the money alone.',
  ],
  first_order: [
    'يُحفظ الأمر مسودةً، ثم يُعتمد ويُشحن، وعند استلامه تدخل أصنافه المخزون.',
    'An order begins as a draft, is approved and dispatched, and brings its goods into stock when it is received.',
  ],
  convert: ['تحويل إلى فاتورة مشتريات', 'Convert to purchase invoice'],
  cancel_order: ['إلغاء المسودة', 'Cancel draft'],
  cancel_order_ask: [
    'يُحذف أمر الشراء {number}. إن نشأ من عرض سعر، عاد طلب العروض مفتوحاً.',
    'Purchase order {number} is deleted. If it came from a quote, the request for quotes is open again.',
  ],
  received: ['أُضيفت بضاعة {number} إلى المخزون', 'The goods of {number} are in stock'],
  over_approval_limit: [
    'قيمة أمر الشراء تتجاوز حد اعتمادك. يلزم معتمد بحد أعلى.',
    'This purchase order exceeds your approval limit. A higher-limit approver is required.',
  ],
  order_moved: [
    'تغيّرت حالة أمر الشراء في هذه الأثناء. هذه حالته الآن.',
    'Somebody moved this order on meanwhile. It is shown as it is now.',
  ],
  order_not_received: ['لم تُستلم بضاعة أمر الشراء {value} بعد', 'The goods of order {value} haven’t been received yet'],
})

addRefusals(purchasingText, 'over_approval_limit', 'order_moved', 'order_not_received')
