/*
 * Holds the general wording of the e-commerce workspace, for published products, pricing and the
 * sync log, as pairs with Arabic first and English second. Components reach it through
 * useEcomText, which binds the current language, while code that already knows the language can
 * call the exported ECOM_TEXTS directly. A few keys, such as none and edit, also exist in the
 * texts of the stores panel; there none speaks of stores and here of data in general, so the hook
 * a component imports decides which sentence appears.
 */
import { useLanguage } from '../foundation/text/language'
import { moduleTexts } from '../foundation/text/moduleTexts'

/** What the workspace of the online stores says. Panels with much to say have texts of their own beside them. */
export const ECOM_TEXTS = moduleTexts({
  title: ['إدارة التجارة الإلكترونية', 'E-commerce management'],
  subtitle: [
    'عدة متاجر إلكترونية في مكان واحد، لكل منها مفتاح API خاص. الأسعار والمخزون يحسبها NAVO ولا يُعتمد فيها على المتجر.',
    'Several online stores in one place, each with its own API key. Prices and stock are calculated by NAVO, never trusted from the store.',
  ],
  not_ready: [
    'وحدة التجارة الإلكترونية غير مفعّلة على قاعدة البيانات بعد. شغّل ملف SQL الخاص بها ثم أعد التحميل.',
    'The e-commerce module is not enabled on the database yet. Run its SQL file, then reload.',
  ],
  none: ['لا توجد بيانات بعد.', 'No data yet.'],
  store: ['المتجر', 'Store'],
  edit: ['تعديل', 'Edit'],
  done_ok: ['تم', 'Done'],

  listings: ['المنتجات المنشورة', 'Published products'],
  search_listings: ['ابحث بالاسم أو الرمز', 'Search by name or code'],
  no_stores: ['لا متاجر بعد.', 'No stores yet.'],
  pick_store: ['اختر متجرًا', 'Pick a store'],
  add_product: ['إضافة منتج إلى المتجر', 'Add product to store'],
  images_note: [
    'الصور محفوظة في منصة المتجر ولا تُرفع إلى NAVO. يُحفظ الرابط فقط للمعاينة.',
    'Images live on the store platform and are not uploaded to NAVO. Only the link is kept, for preview.',
  ],
  product: ['المنتج', 'Product'],
  offered: ['معروض في هذا المتجر: عدّله في القائمة', 'This store offers it already: change it in the list'],
  pricing: ['التسعير', 'Pricing'],
  calculated_price: ['السعر المحسوب', 'Calculated price'],
  in_stock: ['في المخزون', 'In stock'],
  waiting_price: ['بانتظار سعر الذهب', 'Waiting for gold price'],
  grams: ['غ', 'g'],
  publish: ['نشر', 'Publish'],
  unpublish: ['إلغاء النشر', 'Unpublish'],
  fixed_price: ['السعر الثابت (فارغ = سعر المخزون)', 'Fixed price (empty = inventory price)'],
  adjust_kind: ['نوع التعديل', 'Adjustment type'],
  adjust_value: ['التعديل (السالب = خصم)', 'Adjustment (negative = discount)'],
  metal: ['المعدن', 'Metal'],
  purity: ['العيار', 'Karat / fineness'],
  weight: ['الوزن (غرام)', 'Weight (grams)'],
  making: ['المصنعية', 'Making charge'],
  stones: ['قيمة الأحجار', 'Stone value'],
  qty_cap: ['أقصى كمية تُعرض', 'Quantity cap shown'],
  image: [
    'رابط صورة المنتج (من منصة المتجر، للمعاينة فقط)',
    'Product image link (from the store platform, preview only)',
  ],

  log: ['سجل المزامنة', 'Sync log'],
  time: ['الوقت', 'Time'],
  action: ['العملية', 'Action'],
  outcome: ['النتيجة', 'Outcome'],
  detail: ['التفاصيل', 'Detail'],
  refresh: ['تحديث', 'Refresh'],
})

/** The texts in the language of the page. */
export function useEcomText() {
  // Being a hook, this may only run inside a component or another hook. Elsewhere ECOM_TEXTS takes
  // the language as its first argument.
  const { lang } = useLanguage()
  // The allowed keys come from the signature of ECOM_TEXTS, so adding a text needs no change here.
  // The returned function is tied to the language of this render and should not be stored for
  // later, or it would keep answering in the old language after a switch.
  return (key: Parameters<typeof ECOM_TEXTS>[1]) => ECOM_TEXTS(lang, key)
}
