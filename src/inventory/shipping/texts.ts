import { addRefusals } from '../../foundation/forms/saveMessages'
import { CANCELLED_F } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'
import type { ShipmentStatus } from './shippingRules'

/** What shipments and their customs say. */
export const shippingText = moduleTexts({
  remove_cost: ['حذف التكلفة', 'Remove cost'],
  shipment_cost_paid: ['التكلفة مدفوعة؛ أزل علامة السداد أولاً', 'This cost is marked as paid. Unmark it first'],
  not_enabled: [
    'وحدة الشحن غير مفعّلة بعد. نفّذ ملف {f} في Supabase ثم أعد التحميل.',
    'Shipping is not enabled yet. Run {f} in Supabase, then reload.',
  ],
  title: ['الشحن والجمارك', 'Shipping & customs'],
  new_shipment: ['شحنة جديدة', 'New shipment'],
  none: ['لا شحنات بعد', 'No shipments yet'],
  none_hint: [
    'سجّل كل شحنة عند حجزها لتتابع وصولها وتخليصها وتكلفتها النهائية.',
    'Record each shipment when it is booked, and follow its arrival, its clearance and what it costs in the end.',
  ],
  search: ['رقم أو مورد أو حاوية أو بوليصة', 'Number, party, container or bill of lading'],
  all_statuses: ['كل الحالات', 'All statuses'],
  status: ['الحالة', 'Status'],

  k_open: ['شحنات مفتوحة', 'Open shipments'],
  k_late: ['متأخرة عن الوصول', 'Past ETA'],
  k_dem: ['خطر غرامة تأخير ميناء', 'Port demurrage risk'],
  k_value: ['قيمة البضاعة المفتوحة', 'Open goods value'],
  k_costs: ['إجمالي التكاليف', 'Total costs'],
  days_late: ['متأخرة {n:يومًا واحدًا|يومين|# أيام|# يوماً|# يوم}', '{n:# day|# days} late'],
  late: ['أيام التأخير', 'Days late'],
  port_days: ['أيام في الميناء', 'Days at port'],

  number: ['رقم الشحنة', 'Shipment no.'],
  direction: ['الاتجاه', 'Direction'],
  import: ['استيراد', 'Import'],
  export: ['تصدير', 'Export'],
  domestic: ['محلي', 'Domestic'],
  mode: ['وسيلة النقل', 'Mode'],
  sea: ['بحري', 'Sea'],
  air: ['جوي', 'Air'],
  land: ['بري', 'Land'],
  courier: ['بريد سريع', 'Courier'],
  party_name: ['المورد / العميل', 'Supplier / customer'],
  po_number: ['أمر الشراء', 'Purchase order'],
  carrier: ['الناقل', 'Carrier'],
  tracking_no: ['رقم التتبع', 'Tracking no.'],
  bl_no: ['بوليصة الشحن (BL/AWB)', 'Bill of lading (BL/AWB)'],
  container_no: ['رقم الحاوية', 'Container no.'],
  incoterm: ['شرط التسليم (Incoterm)', 'Incoterm'],
  route: ['من ← إلى', 'From → To'],
  origin: ['من', 'From'],
  destination: ['إلى', 'To'],
  port_of_entry: ['ميناء/منفذ الدخول', 'Port / entry point'],
  hs_code: ['البند الجمركي (HS)', 'HS code'],
  etd: ['مغادرة متوقعة', 'Expected departure'],
  eta: ['وصول متوقع', 'Expected arrival'],
  goods_value: ['قيمة البضاعة', 'Goods value'],
  currency: ['العملة', 'Currency'],
  exchange_rate: ['سعر الصرف للريال', 'Rate to SAR'],

  declaration: ['رقم البيان الجمركي', 'Customs declaration no.'],
  move_to: ['الانتقال إلى', 'Move to'],
  documents: ['المستندات', 'Documents'],
  costs: ['التكاليف', 'Costs'],
  costs_note: [
    'للمتابعة فقط: لا تُسجَّل في الدفاتر ولا تدخل تكلفة الأصناف. سجّلها في فاتورة المورد، وما يُدفع لغيره في المصروفات.',
    'For your own overview: nothing here is booked or enters the cost of items. Enter freight with the supplier’s bill, and what others are paid among the expenses.',
  ],
  kind: ['النوع', 'Kind'],
  amount: ['المبلغ', 'Amount'],
  vendor: ['الجهة', 'Payee'],
  paid: ['مدفوعة', 'Paid'],
  add_cost: ['إضافة تكلفة', 'Add cost'],
  goods: ['البضاعة', 'Goods'],
  extra: ['تكاليف إضافية', 'Extra costs'],
  landed: ['التكلفة النهائية للبضاعة', 'Landed cost'],
  multiplier: ['معامل التكلفة', 'Cost multiplier'],
  recoverable: ['ضريبة مستردة (لا تدخل التكلفة)', 'Recoverable VAT (not in cost)'],
  unpaid: ['غير مسدّد', 'Unpaid'],
  estimate: ['تقدير الرسوم الجمركية', 'Estimate customs charges'],
  estimate_note: [
    'تقدير للتخطيط (جمرك 5% وضريبة 15% على القيمة شاملة الشحن والجمرك). المعتمد هو البيان الجمركي.',
    'Planning estimate (5% duty and 15% VAT on value incl. freight and duty). The customs declaration is authoritative.',
  ],
  timeline: ['السجل الزمني', 'Timeline'],

  shipment_closed: ['الشحنة مغلقة', 'Shipment is closed'],
  shipment_backwards: ['لا رجوع للخلف', 'Cannot go backwards'],
  shipment_undeclared: ['أدخل رقم البيان الجمركي قبل التخليص', 'Enter the customs declaration number before clearing'],
  shipment_not_cleared: ['يجب التخليص أولاً', 'Clear customs first'],
  shipment_number_taken: ['رقم الشحنة مستخدم', 'Shipment number already used'],
})
addRefusals(
  shippingText,
  'shipment_cost_paid',
  'shipment_closed',
  'shipment_backwards',
  'shipment_undeclared',
  'shipment_not_cleared',
  'shipment_number_taken',
)

/** What is wrong with a new shipment or a cost. */
export const shipmentFaultText = moduleTexts({
  number: ['أدخل رقم الشحنة', 'Enter the shipment number'],
  duplicate: ['رقم الشحنة مستخدم', 'Shipment number already used'],
  dates: ['الوصول قبل المغادرة', 'Arrival is before departure'],
  direction: ['اختر الاتجاه', 'Choose a direction'],
  rate: ['سعر الصرف غير صحيح', 'Invalid exchange rate'],
  value: ['القيمة غير صحيحة', 'Invalid value'],
})

/** The moves are those of imports; other goods pass no customs and can skip them. */
export const SHIPMENT_STATUS_STYLES: StatusTable<ShipmentStatus> = {
  booked: {
    ar: 'محجوزة',
    en: 'Booked',
    tone: 'none',
    next: ['in_transit', 'at_port', 'customs', 'cleared', 'cancelled'],
  },
  in_transit: { ar: 'في الطريق', en: 'In transit', tone: 'info', next: ['at_port', 'customs', 'cleared', 'cancelled'] },
  at_port: { ar: 'في الميناء', en: 'At port', tone: 'warn', next: ['customs', 'cleared', 'cancelled'] },
  customs: { ar: 'في الجمارك', en: 'In customs', tone: 'warn', next: ['cleared', 'cancelled'] },
  cleared: { ar: 'مخلّصة', en: 'Cleared', tone: 'good', next: ['delivered', 'cancelled'] },
  delivered: { ar: 'مُسلّمة', en: 'Delivered', tone: 'done', next: [] },
  cancelled: { ...CANCELLED_F, next: [] },
}

export const shipmentDocText = moduleTexts({
  commercial_invoice: ['الفاتورة التجارية', 'Commercial invoice'],
  packing_list: ['قائمة التعبئة', 'Packing list'],
  bill_of_lading: ['بوليصة الشحن', 'Bill of lading'],
  certificate_of_origin: ['شهادة المنشأ', 'Certificate of origin'],
  saber_certificate: ['شهادة سابر', 'SABER certificate'],
  customs_declaration: ['البيان الجمركي', 'Customs declaration'],
  insurance_policy: ['وثيقة التأمين', 'Insurance policy'],
  export_declaration: ['بيان التصدير', 'Export declaration'],
  delivery_note: ['إشعار التسليم', 'Delivery note'],
})

export const shipmentCostText = moduleTexts({
  freight: ['شحن', 'Freight'],
  insurance: ['تأمين', 'Insurance'],
  customs_duty: ['رسوم جمركية', 'Customs duty'],
  import_vat: ['ضريبة استيراد (قابلة للاسترداد)', 'Import VAT (recoverable)'],
  clearance_fee: ['أجور تخليص', 'Clearance fees'],
  port_fees: ['رسوم ميناء', 'Port fees'],
  inland_transport: ['نقل داخلي', 'Inland transport'],
  demurrage: ['غرامة تأخير', 'Demurrage'],
  other: ['أخرى', 'Other'],
})
