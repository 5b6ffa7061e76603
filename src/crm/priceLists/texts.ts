/*
 * Holds the wording for price lists in both languages, each entry as a pair with Arabic first and
 * English second. The pairs go through moduleTexts, and the result is exported for the code that
 * shows them. An entry must keep that order, or readers of one language get the other's text.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Braces mark what is filled in later: {file} stands for one value, while {n:…} lists wordings by
 * number, separated by bars, with # where the number goes. In items_count Arabic has five forms,
 * the first two naming one and two items without a #, and English has two.
 */
export const priceListText = moduleTexts({
  not_ready: [
    'قوائم الأسعار غير مفعّلة بعد: نفّذ الترحيل {file} في Supabase ثم أعد التحميل.',
    'Price lists are not enabled yet: run migration {file} in Supabase and reload.',
  ],
  lists: ['قوائم الأسعار', 'Price lists'],
  lists_hint: [
    'عند اختيار عميل له قائمة في الفاتورة، يُملأ سعر الصنف منها (إن وُجد فيها) ويبقى قابلاً للتعديل.',
    'When an invoice customer has a list, the item price is filled from it (if listed) and can still be edited.',
  ],
  new_list: ['قائمة جديدة', 'New list'],
  edit: ['تعديل', 'Edit'],
  none: ['لا توجد قوائم أسعار بعد', 'No price lists yet'],
  name: ['اسم القائمة', 'List name'],
  items: ['الأصناف', 'Items'],
  items_count: ['{n:صنف واحد|صنفان|# أصناف|# صنفًا|# صنف}', '{n:# item|# items}'],
  period: ['البداية / النهاية', 'Starts / Ends'],
  starts: ['البداية', 'Starts'],
  ends: ['النهاية', 'Ends'],
  status: ['الحالة', 'Status'],
  active: ['مفعّلة', 'Active'],
  inactive: ['غير مفعّلة', 'Inactive'],
  ahead: ['لم تبدأ بعد', 'Not started'],
  ended: ['انتهت', 'Ended'],

  assign: ['إسناد العملاء إلى القوائم', 'Assign customers to lists'],
  customer: ['العميل', 'Customer'],
  list: ['القائمة', 'List'],
  no_list: ['بلا قائمة (سعر الصنف الأساسي)', 'No list (item base price)'],
  find_customer: ['ابحث عن عميل', 'Find a customer'],
  no_customers: ['لا يوجد عملاء', 'No customers'],

  code: ['الرمز', 'Code'],
  item: ['الصنف', 'Item'],
  price: ['السعر', 'Price'],
  fill: ['تعبئة من المخزون', 'Fill from inventory'],
  add_item: ['إضافة صنف', 'Add item'],
  remove_item: ['حذف الصنف', 'Remove item'],
  find_item: ['ابحث في القائمة', 'Find in this list'],
})
