import { moduleTexts } from '../../../foundation/text/moduleTexts'

export const reviewText = moduleTexts({
  title: ['فواتير رفضها الخادم', 'Sales that the server refused'],
  none: ['لا توجد فواتير بحاجة إلى مراجعة.', 'No sale needs a review.'],
  for_managers: [
    'تراجعها الإدارة: يسجّل المدير أو المحاسب الدخول على هذا الجهاز.',
    'A manager reviews them: an administrator or an accountant signs in on this device.',
  ],
  review: ['مراجعة', 'Review'],
  sell: ['إثبات البيع', 'Book the sale'],
  write_off: ['استبعاد', 'Write off'],
  sell_hint: [
    'سُلّمت البضاعة ودُفع ثمنها. تُثبت الفاتورة بمبالغها كما في إيصال العميل.',
    'The goods were handed over and paid. The invoice is booked with the amounts on the customer’s receipt.',
  ],
  write_off_hint: [
    'لا تدخل الدفاتر: لا فاتورة ولا نقد ولا حركة مخزون. يبقى السبب في سجل التدقيق، ولا رجعة في ذلك.',
    'It won’t be in the books: no invoice, no cash, no stock. The reason stays in the audit log, and there is no way back.',
  ],
  date: ['تاريخ البيع', 'Date of the sale'],
  item: ['الصنف بدلًا من «{name}»', 'Item in place of “{name}”'],
  item_hint: ['رمزه في المخزون', 'Its code in the inventory'],
  item_unknown: ['لا يوجد صنف بهذا الرمز.', 'No item has this code.'],
  booked: ['أُثبت البيع بالفاتورة {number}.', 'The sale is booked as invoice {number}.'],
  written_off: ['استُبعد البيع {number}.', 'The sale {number} was written off.'],
})
