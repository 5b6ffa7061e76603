import type { PurchaseRequisition, Rfq } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What requisitions and the quotes for them say. */
export const sourcingText = moduleTexts({
  not_ready: [
    'وحدة طلبات الشراء وعروض الأسعار غير مفعّلة بعد في قاعدة البيانات. نفّذ ملف الترحيل ثم أعد التحميل.',
    'Requisitions & RFQs are not enabled in the database yet. Run the migration, then reload.',
  ],
  requisitions: ['طلبات الشراء', 'Requisitions'],
  new_requisition: ['طلب شراء جديد', 'New purchase requisition'],
  none: ['لا توجد طلبات شراء', 'No requisitions'],
  none_hint: [
    'يبدأ الشراء بطلب: يُعتمد، ثم تُجمع له عروض الموردين، وأفضلها يصير أمر شراء.',
    'Buying begins with a requisition: it is approved, suppliers quote for it, and the best quote becomes an order.',
  ],
  number: ['الرقم', 'Number'],
  requester: ['مقدّم الطلب', 'Requester'],
  status: ['الحالة', 'Status'],
  department: ['القسم', 'Department'],
  item: ['الصنف / الوصف', 'Item / description'],
  qty: ['الكمية', 'Qty'],
  add_line: ['إضافة بند', 'Add line'],
  lines_wrong: ['أضف بندًا واحدًا على الأقل بكمية صحيحة', 'Add at least one line with a valid quantity'],
  approve: ['اعتماد', 'Approve'],
  create_rfq: ['إنشاء طلب عرض سعر', 'Create RFQ'],
  rfqs: ['طلبات عروض الأسعار', 'RFQs'],
  no_rfqs: ['لا توجد طلبات عروض أسعار', 'No RFQs'],
  requisition: ['طلب الشراء', 'Requisition'],
  quotes: ['العروض', 'Quotes'],
  no_quotes: ['لا توجد عروض بعد', 'No quotes yet'],
  add_quote: ['إضافة عرض', 'Add quote'],
  supplier: ['المورد', 'Supplier'],
  lead_time: ['مدة التوريد (يوم)', 'Lead time (days)'],
  unit_price: ['سعر الوحدة', 'Unit price'],
  total: ['الإجمالي مع الضريبة', 'Total with VAT'],
  quote_wrong: ['أدخل المورد وسعرًا واحدًا على الأقل', 'Enter the supplier and at least one price'],
  best: ['الأفضل', 'Best'],
  unpriced: ['بنود بلا سعر: {n}', 'Lines without a price: {n}'],
  left_out: [
    'لا يشمل أمر الشراء ما ليس له سعر في هذا العرض: {names}. اطلبه بطلب شراء آخر.',
    'The purchase order leaves out what this quote has no price for: {names}. Request that anew.',
  ],
  award: ['ترسية وإنشاء أمر شراء', 'Award & create purchase order'],
  order_created: ['تم إنشاء أمر الشراء كمسودة', 'Purchase order created as draft'],
  incomparable: ['عروض بعملة مختلفة (لا تُقارن تلقائيًا)', 'Quotes in another currency (not compared automatically)'],
  not_approved_yet: ['لم يُعتمد طلب الشراء بعد', 'This requisition has not been approved yet'],
  requisition_approved: ['اعتُمد طلب الشراء {value}، فلا يُحذف', 'Requisition {value} was approved and can’t be deleted'],
  quote_replaced: ['قدّم {value} عرضًا أحدث', '{value} has made a newer quote'],
  request_awarded: ['تمت ترسية طلب عرض السعر {value}', 'RFQ {value} has been awarded'],
})
addRefusals(sourcingText, 'not_approved_yet', 'request_awarded', 'requisition_approved', 'quote_replaced')

/** The statuses of requisitions and requests for quotes. */
export const SOURCING_STATUSES: StatusTable<PurchaseRequisition['status'] | Rfq['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'warn' },
  submitted: { ar: 'مُرسل', en: 'Submitted', tone: 'none' },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'info' },
  rfq: { ar: 'قيد عروض الأسعار', en: 'In RFQ', tone: 'info' },
  ordered: { ar: 'تم الطلب', en: 'Ordered', tone: 'good' },
  open: { ar: 'مفتوح', en: 'Open', tone: 'info' },
  awarded: { ar: 'تمت الترسية', en: 'Awarded', tone: 'good' },
}
