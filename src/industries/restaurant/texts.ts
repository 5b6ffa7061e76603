import type { RestOrder } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import { CANCELLED } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const restaurantText = moduleTexts({
  k_sales: ['مبيعات اليوم (قبل الضريبة)', "Today's sales (before VAT)"],
  k_orders: ['طلبات مدفوعة اليوم', 'Orders paid today'],
  k_ticket: ['متوسط الفاتورة', 'Average ticket'],
  k_open: ['طلبات مفتوحة', 'Open orders'],
  k_cost: ['نسبة تكلفة الطعام', 'Food cost %'],
  k_cash: ['النقد اليوم (شامل الضريبة)', 'Cash today (incl. VAT)'],
  top: ['الأكثر مبيعًا اليوم', 'Best sellers today'],
  none: ['لا توجد بيانات بعد.', 'No data yet.'],
  hint_flow: [
    'البداية: 1) أضف طاولاتك 2) أضف أصناف القائمة بالسعر والوصفة من المخزون 3) افتح طلبًا واختر الأصناف وادفعه.',
    'Start: 1) add your tables 2) add menu items with price and a recipe from stock 3) open an order, pick items and pay it.',
  ],

  tables: ['الطاولات', 'Tables'],
  new_table: ['طاولة جديدة', 'New table'],
  code: ['الرمز', 'Code'],
  name: ['الاسم', 'Name'],
  seats: ['المقاعد', 'Seats'],
  bad_code: ['الرمز: أحرف لاتينية كبيرة وأرقام', 'Code: capital letters and digits'],
  bad_seats: ['عدد المقاعد غير صحيح', 'Invalid seat count'],
  duplicate: ['الاسم أو الرمز مكرر', 'Duplicate name or code'],

  menu: ['قائمة الطعام', 'Menu'],
  new_item: ['صنف جديد', 'New item'],
  category: ['التصنيف', 'Category'],
  price: ['السعر (قبل الضريبة)', 'Price (before VAT)'],
  recipe: ['الوصفة (مكونات المخزون لحصة واحدة)', 'Recipe (stock ingredients for one serving)'],
  ingredient: ['المكوّن', 'Ingredient'],
  add_ingredient: ['إضافة مكوّن', 'Add ingredient'],
  qty: ['الكمية', 'Quantity'],
  serving_cost: ['تكلفة الحصة', 'Serving cost'],
  food_cost_pct: ['نسبة التكلفة', 'Cost %'],
  no_recipe: ['بلا وصفة', 'No recipe'],
  bad_price: ['السعر غير صحيح', 'Invalid price'],
  bad_recipe: ['لكل مكوّن صنف وكمية أكبر من صفر', 'Each ingredient needs an item and a quantity above zero'],
  duplicate_ingredient: ['مكوّن مكرر في الوصفة', 'Ingredient repeated in the recipe'],

  orders: ['الطلبات', 'Orders'],
  new_order: ['طلب جديد', 'New order'],
  edit: ['تعديل', 'Edit'],
  order_no: ['رقم الطلب', 'Order no.'],
  search: ['رقم الطلب أو الطاولة', 'Order no. or table'],
  kind: ['النوع', 'Type'],
  dine_in: ['داخل المطعم', 'Dine-in'],
  takeaway: ['سفري', 'Takeaway'],
  table: ['الطاولة', 'Table'],
  status: ['الحالة', 'Status'],
  pick_items: ['اختر الأصناف', 'Pick items'],
  find_dish: ['ابحث عن صنف', 'Find an item'],
  lines: ['بنود الطلب', 'Order lines'],
  more_of: ['زيادة {name}', 'One more {name}'],
  less_of: ['إنقاص {name}', 'One less {name}'],
  subtotal: ['قبل الضريبة', 'Before VAT'],
  vat: ['ضريبة القيمة المضافة 15%', 'VAT 15%'],
  total: ['الإجمالي', 'Total'],
  notes: ['ملاحظات', 'Notes'],
  no_items: ['أضف أصناف القائمة أولًا.', 'Add menu items first.'],
  pay: ['دفع', 'Pay'],
  pay_title: ['دفع الطلب', 'Pay order'],
  method: ['طريقة الدفع', 'Payment method'],
  warehouse: ['مستودع المكونات', 'Ingredients warehouse'],
  cancel_order: ['إلغاء الطلب', 'Cancel order'],
  cancel_sure: ['إلغاء الطلب؟', 'Cancel order?'],
  paid: ['تم الدفع', 'Paid'],
  paid_ok: ['تم الدفع وخُصمت المكونات', 'Paid and ingredients deducted'],
  short_warn: [
    'تنبيه: المخزون لا يكفي لبعض المكونات (خُصم المتاح فقط)',
    'Warning: not enough stock for some ingredients (only the available amount was deducted)',
  ],
  total_changed: [
    'تغيّر الطلب أثناء فتح هذه النافذة. لم يُدفع شيء بعد: أخبر الضيف بالإجمالي الجديد.',
    'The order changed while this was open. Nothing is paid yet: tell the guest the new total.',
  ],
  food_cost: ['تكلفة الطعام', 'Food cost'],
  issued: ['المكونات المخصومة', 'Ingredients deducted'],
  note: [
    'ملاحظة: هذه فاتورة بسيطة وليست فاتورة إلكترونية لهيئة الزكاة، ولا تُرحَّل قيود محاسبية تلقائيًا في هذه المرحلة. للفاتورة الضريبية استخدم المبيعات أو نقطة البيع.',
    'Note: this is a simple bill, not a ZATCA e-invoice, and no accounting entries are posted automatically in this phase. For a tax invoice use Sales / POS.',
  ],
  table_required: ['اختر الطاولة لطلب داخل المطعم', 'Choose the table for a dine-in order'],
  order_empty: ['أضف صنفًا واحدًا على الأقل', 'Add at least one item'],
  order_closed: ['حالة الطلب لا تسمح بذلك', 'The order status does not allow this'],
  dish_gone: ['أحد الأصناف لم يعد في القائمة', 'One of the dishes is no longer on the menu'],
  bad_method: ['اختر طريقة الدفع', 'Choose a payment method'],
})
addRefusals(restaurantText, 'table_required', 'order_empty', 'order_closed', 'dish_gone', 'bad_method')

export const RESTAURANT_ORDER_STATUSES: StatusTable<RestOrder['status']> = {
  open: { ar: 'مفتوح', en: 'Open', tone: 'info', next: ['paid', 'cancelled'] },
  paid: { ar: 'مدفوع', en: 'Paid', tone: 'good', next: [] },
  cancelled: { ...CANCELLED, next: [] },
}

export const RESTAURANT_ORDER_KINDS = ['dine_in', 'takeaway'] as const
