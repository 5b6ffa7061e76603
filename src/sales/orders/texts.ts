import type { SalesOrder } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import { CANCELLED } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const orderText = moduleTexts({
  not_ready: [
    'أوامر البيع والتسليم غير مفعّلة بعد في قاعدة البيانات. نفّذ ملف الترحيل ثم أعد التحميل.',
    'Sales orders & deliveries are not enabled in the database yet. Run the migration, then reload.',
  ],
  note: [
    'ملاحظة: التسليم هنا لا يخصم المخزون؛ الخصم يتم عند إصدار الفاتورة.',
    'Note: a delivery here does not deduct stock; stock is deducted when the invoice is issued.',
  ],
  orders: ['أوامر البيع', 'Sales orders'],
  new_order: ['أمر بيع جديد', 'New sales order'],
  search: ['الرقم أو العميل', 'Number or customer'],
  empty: ['لا توجد أوامر بيع', 'No sales orders'],
  none_found: ['لا توجد نتائج', 'Nothing found'],
  customer: ['العميل', 'Customer'],
  item: ['الصنف / الوصف', 'Item / description'],
  qty: ['الكمية', 'Qty'],
  need: ['العميل وبند واحد على الأقل بكمية صحيحة', 'A customer and at least one line with a valid quantity'],
  number: ['الرقم', 'Number'],
  status: ['الحالة', 'Status'],
  total: ['الإجمالي', 'Total'],
  confirm: ['تأكيد الأمر', 'Confirm order'],
  deliver: ['تسليم', 'Deliver'],
  cancel: ['إلغاء', 'Cancel'],
  cancel_order: ['إلغاء الأمر', 'Cancel order'],
  remaining: ['المتبقي', 'Remaining'],
  save_delivery: ['تسجيل التسليم', 'Record delivery'],
  delivered_ok: ['تم تسجيل التسليم', 'Delivery recorded'],
  deliveries: ['التسليمات', 'Deliveries'],
  take_back: ['التراجع عن التسليم', 'Take delivery back'],
  taken_back: ['أُلغي', 'Taken back'],
  delivery_followed: [
    'تلا التسليم {value} تسليم آخر. تراجع عن الأحدث أولًا',
    'Another delivery followed {value}. Take that one back first',
  ],
  nothing_to_deliver: ['أدخل كمية بند واحد على الأقل', 'Enter the quantity of at least one line'],
  over_delivery: ['الكمية أكبر من المتبقي في الأمر', 'This is more than what remains of the order'],
  line_not_in_order: ['أحد البنود ليس من بنود الأمر', 'One of the lines isn’t in the order'],
  not_deliverable: ['لا تسليم على الأمر {value} في حالته الحالية', 'Order {value} takes no delivery as it stands now'],
  order_decided: ['سبق البت في الأمر {value}', 'Somebody has already decided on {value}'],
})
addRefusals(orderText, 'over_delivery', 'line_not_in_order', 'not_deliverable', 'order_decided', 'delivery_followed')

export const ORDER_STATUSES: StatusTable<SalesOrder['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'none', next: ['confirmed', 'cancelled'] },
  confirmed: { ar: 'مؤكد', en: 'Confirmed', tone: 'info', next: ['partially_delivered', 'delivered', 'cancelled'] },
  partially_delivered: { ar: 'مسلَّم جزئيًا', en: 'Partially delivered', tone: 'warn', next: ['delivered'] },
  delivered: { ar: 'مسلَّم بالكامل', en: 'Delivered', tone: 'good', next: [] },
  cancelled: { ...CANCELLED, next: [] },
}
