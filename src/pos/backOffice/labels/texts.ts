import { moduleTexts } from '../../../foundation/text/moduleTexts'

export const labelPanelText = moduleTexts({
  log_not_enabled: ['سجل عمليات الطباعة غير مفعّل بعد؛ شغّل ملف SQL', 'The print log is not enabled yet; run SQL file'],
  printing_works: ['الطباعة نفسها تعمل.', 'Printing itself works.'],

  items_title: ['1) المستودع والأصناف', '1) Warehouse and items'],
  warehouse: ['المستودع', 'Warehouse'],
  all_warehouses: ['كل المستودعات', 'All warehouses'],
  search: ['ابحث بالاسم أو الكود أو الباركود', 'Search name, code or barcode'],
  no_barcode: ['بلا باركود', 'no barcode'],
  no_match: ['لا أصناف مطابقة.', 'No matching items.'],
  is_chosen: ['مُضاف', 'Added'],

  lines_title: ['2) الكميات والقالب', '2) Quantities and template'],
  none_chosen: ['لم تُختر أصناف.', 'No items chosen.'],
  remove: ['حذف {name}', 'Remove {name}'],
  price: ['السعر', 'Price'],
  code: ['الكود', 'Code'],
  missing: [
    'أصناف بلا باركود صالح لا يمكن طباعتها: {count}',
    '{count:# item has|# items have} no valid barcode and cannot be printed.',
  ],
  generate: ['إنشاء باركود داخلي', 'Generate internal'],
  confirm_generate: [
    'سيُنشأ باركود داخلي (يبدأ بـ 20) لـ {count:صنف واحد|صنفين|# أصناف|# صنفًا|# صنف} ويُحفظ في بطاقة الصنف. متابعة؟',
    'An internal barcode (prefix 20) will be created and saved on {count:# item|# items}. Continue?',
  ],
  generated: [
    'أُنشئ باركود داخلي لـ {count:صنف واحد|صنفين|# أصناف|# صنفًا|# صنف}. هذه أكواد خاصة بالمتجر وليست مسجّلة في GS1.',
    'Internal barcodes created for {count:# item|# items}. They are store-private, not GS1-registered.',
  ],
  store_codes: [
    'الأكواد التي تبدأ بـ 20 داخلية للمتجر وليست مسجّلة في GS1.',
    'Codes starting with 20 are store-private, not GS1-registered.',
  ],

  preview: ['معاينة أول ملصق', 'Preview of the first label'],
  no_preview: ['اختر صنفًا له باركود.', 'Pick an item with a barcode.'],
  total: ['إجمالي الملصقات', 'Total labels'],
  print: ['طباعة الملصقات', 'Print labels'],
  printed: [
    'أُرسلت الملصقات إلى نافذة الطباعة وسُجّلت العملية. المتصفح لا يؤكد الطباعة الفعلية.',
    'Labels were sent to the print dialog and logged. The browser cannot confirm physical printing.',
  ],
  not_logged: ['أُرسلت للطباعة لكن تعذّر تسجيل العملية.', 'Sent to print but the job could not be logged.'],

  empty: ['أضف صنفًا واحدًا على الأقل.', 'Add at least one item.'],
  toomany: ['الحد الأقصى {most} ملصق للعملية.', 'Maximum {most} labels per job.'],
  qty: ['كمية غير صحيحة للصنف {code}.', 'Invalid quantity for {code}.'],
  nobarcode: ['الصنف {code} بلا باركود صالح.', 'Item {code} has no valid barcode.'],

  log: ['سجل الطباعة', 'Print log'],
  time: ['الوقت', 'Time'],
  operator: ['المستخدم', 'Operator'],
  template: ['القالب', 'Template'],
  labels: ['الملصقات', 'Labels'],
  outcome: ['النتيجة', 'Outcome'],
  all: ['الكل', 'All'],
  sent_to_print: ['أُرسلت للطباعة', 'Sent to print'],
  no_jobs: ['لا عمليات بعد.', 'No jobs yet.'],
})
