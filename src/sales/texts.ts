import { addRefusals } from '../foundation/forms/saveMessages'
import { moduleTexts } from '../foundation/text/moduleTexts'

/** The texts of the sales that the dictionaries lack: Arabic, English. */
export const salesText = moduleTexts({
  seller_incomplete: [
    'بيانات المنشأة ناقصة للفاتورة الضريبية (الإعدادات ← بيانات المنشأة):',
    'Company details incomplete for a tax invoice (Settings):',
  ],
  kind_standard: ['فاتورة ضريبية (عميل بالرقم الضريبي)', 'Tax invoice (B2B)'],
  kind_simplified: ['فاتورة ضريبية مبسطة', 'Simplified tax invoice'],
  net_of_vat: ['قبل الضريبة', 'Net of VAT'],
  vat: ['الضريبة', 'VAT'],
  canceled_rows: ['تظهر مشطوبة ولا تدخل في المجاميع.', 'shown struck through and excluded from totals.'],
  taxable: ['الخاضع', 'Taxable'],
  check_tracked: ['تنبيه: راجع الدفعات/الأرقام التسلسلية', 'Warning: check the lots/serial numbers'],
  print_layout: ['قالب الطباعة', 'Print layout'],
  discount_above_lines: ['الخصم أكبر من مجموع البنود', 'The discount is more than the lines come to'],
  credited_document: ['ما يُرد: الفاتورة أو إشعار مدين عليها', 'Taken back: the invoice or a debit note on it'],
  credited_by: ['ما يُخصم', 'What is credited'],
  by_goods: ['بضاعة تعود', 'Goods that come back'],
  by_amount: ['مبلغ دون بضاعة', 'An amount, the goods stay'],
  amount_hint: [
    'لخطأ في السعر أو خصم لاحق أو باقٍ صغير: لا يتغير المخزون.',
    'For a price error, a later discount or a small rest: the stock stays as it is.',
  ],
  amount_left: ['المتبقي مع الضريبة', 'Left, VAT included'],
  amount_off: ['المبلغ مع الضريبة', 'Amount, VAT included'],
  charged_less: ['ما يُخصم من الفاتورة يصدر بإشعار دائن', 'What comes off the invoice is a credit note'],
  cancel_credit_hint: [
    'سيُصدَر إشعار دائن كامل مرتبط بهذه الفاتورة (ZATCA)، وآخر لكل إشعار مدين عليها، وتبقى الفاتورة الأصلية ظاهرة وقابلة للطباعة، ويُعاد المخزون تلقائياً. ما سدده العميل منها يبقى رصيداً له، ويُرد إليه بسند صرف. لا يمكن التراجع.',
    'A full credit note linked to this invoice will be issued (ZATCA), and one for each debit note on it. The original invoice stays visible and printable; the stock is reversed automatically. What the customer has paid of it stays in their favour, and is paid back by a payment voucher. This cannot be undone.',
  ],
  request_return: ['طلب مرتجع', 'Request a return'],
  till_sale: [
    'بيعت هذه الفاتورة في نقطة البيع {till}، وما يُصدر هنا لا يمس درجها: ما يُرد منه نقداً يظهر عجزاً على الكاشير. لرد المبلغ من الدرج استخدم «مرتجع» في نقطة البيع.',
    'This was sold at the till {till}, whose drawer isn’t touched by what is issued here: cash given back from it would be missing under the cashier’s name. To pay from the drawer, use “Return” at the till.',
  ],
  to_till: ['إلى نقطة البيع', 'Go to the till'],
  refund_request: [
    'رد ما سُدّد يلزمه اعتماد المالية، فيُرسل هذا طلبَ مرتجع تجده في «مرتجعات المبيعات».',
    'Refunds need finance approval. This sends a request, which you will find in “Sales returns”.',
  ],
  refund_not_allowed: [
    'رد ما سُدّد يلزمه اعتماد المالية. اطلبه من «مرتجعات المبيعات».',
    'Refunds need finance approval. Request one in “Sales returns”.',
  ],
  refund_by_finance: [
    'رد مبلغ سُدّد يلزمه اعتماد المالية، وهي التي تُصدر هذا الإشعار.',
    'Giving back an amount that was paid needs finance approval: finance issues this note.',
  ],
  forgotten_vat: [
    'لا ضريبة على هذه الفاتورة، فلا ضريبة على إشعارها. لإضافة ضريبة نُسيت: ألغِ الفاتورة ثم أصدرها من جديد.',
    'This invoice bears no VAT, so a note on it bears none either. To add VAT that was forgotten, cancel the invoice and issue it again.',
  ],
})

addRefusals(salesText, 'discount_above_lines', 'refund_not_allowed', 'refund_by_finance')
