/*
 * Holds the texts of label printing in Arabic and English, looked up by language and key through
 * labelText.
 */
import { moduleTexts } from '../text/moduleTexts'

/**
 * Each pair has Arabic first, then English. Both sides must use the same placeholder names, as the
 * caller fills either one with the same values. Where a count changes the wording, Arabic lists
 * five forms and English two.
 */
export const labelText = moduleTexts({
  title: ['طباعة ملصقات الباركود', 'Print barcode stickers'],
  template: ['قالب الملصق', 'Label template'],
  show_price: ['إظهار السعر', 'Show price'],
  no_barcode: ['بلا باركود', 'No barcode'],
  count: ['عدد الملصقات', 'Labels'],
  count_of: ['عدد الملصقات: {name}', 'Labels: {name}'],
  none: ['لا أصناف.', 'No items.'],
  first_items: [
    'تظهر أول {shown} صنفًا من {count}. رشّح القائمة لتطبع غيرها.',
    'These are the first {shown} of {count} items. Filter the list to print others.',
  ],
  missing: [
    '{count:صنف واحد|صنفان|# أصناف|# صنفًا|# صنف} بلا باركود صالح. يمكن إنشاء باركود داخلي (يبدأ بـ 20) يخص متجرك وليس مسجّلًا في GS1.',
    '{count:# item has|# items have} no valid barcode. An internal (prefix 20) barcode can be created; it is store-private, not GS1-registered.',
  ],
  create: ['إنشاء باركود', 'Create barcode'],
  created: [
    'أُنشئ باركود داخلي للأصناف الناقصة وحُفظ في بطاقة الصنف.',
    'Internal barcodes were created and saved on the items.',
  ],
  print: ['طباعة {count:ملصق واحد|ملصقين|# ملصقات|# ملصقًا|# ملصق}', 'Print {count:# sticker|# stickers}'],
})
