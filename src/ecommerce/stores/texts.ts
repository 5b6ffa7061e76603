/*
 * Holds the wording of the stores panel, its dialogs and its key list in Arabic and English.
 * Components call useStoreText once and then ask the returned function for a text by key, so none
 * of them handles the language for these texts.
 */
import { useLanguage } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Each entry is a pair, Arabic first and English second, and swapping them would show the wrong
 * language. Some entries serve several places: new_key is the button on a card and the title of
 * both key dialogs, and revoked labels any key that keyUsable turns down. Rewording one for a
 * single place changes the others too.
 */
const STORE_TEXTS = moduleTexts({
  stores: ['المتاجر والمفاتيح', 'Stores & keys'],
  none: [
    'لا متاجر بعد. اضغط متجر جديد، أو ابدأ من دليل الربط حيث تنشئ المتجر وكل ما يحتاجه في صفحة واحدة.',
    'No stores yet. Press New store, or start from the Connection guide where you can create the store and everything it needs on one page.',
  ],
  new_store: ['متجر جديد', 'New store'],
  edit_store: ['تعديل المتجر', 'Edit store'],
  edit: ['تعديل', 'Edit'],
  open_guide: ['افتح دليل الربط', 'Open the connection guide'],
  name: ['الاسم', 'Name'],
  slug: ['المعرّف (أحرف إنجليزية صغيرة وأرقام وشرطات)', 'Identifier (lowercase, digits, dashes)'],
  domain: ['النطاق', 'Domain'],
  domain_hint: ['دون https، مثل shop.example.com', 'Without https, for example shop.example.com'],
  currency: ['العملة', 'Currency'],
  kind: ['نوع المتجر', 'Store type'],
  env: ['البيئة', 'Environment'],
  status: ['الحالة', 'Status'],
  include_vat: ['الأسعار شاملة الضريبة', 'Prices include VAT'],
  notes: ['ملاحظات', 'Notes'],

  keys: ['مفاتيح API', 'API keys'],
  no_keys: ['لا مفاتيح بعد.', 'No keys yet.'],
  new_key: ['مفتاح جديد', 'New key'],
  full_key: ['إنشاء مفتاح كامل (كتالوج + طلبات)', 'Create full key (catalogue + orders)'],
  key_name: ['اسم المفتاح', 'Key name'],
  reads: ['قراءة الكتالوج', 'Read catalogue'],
  sends: ['إرسال الطلبات', 'Send orders'],
  no_scope: ['اختر صلاحية واحدة على الأقل', 'Pick at least one permission'],
  days: ['صالح لعدد أيام (اختياري)', 'Valid for days (optional)'],
  copy_now: [
    'انسخ المفتاح الآن. يظهر مرة واحدة ولا يحتفظ NAVO به بصيغة مقروءة. ضعه على خادم المتجر فقط، ولا تضعه في المتصفح أبدًا.',
    'Copy the key now. It is shown once and NAVO does not keep it in readable form. Put it on the store server only, never in a browser.',
  ],
  copy: ['نسخ', 'Copy'],
  copied: ['تم النسخ', 'Copied'],
  close: ['إغلاق', 'Close'],
  usable: ['نشط', 'Active'],
  revoked: ['ملغى', 'Revoked'],
  revoke: ['إلغاء المفتاح', 'Revoke key'],
  revoke_sure: ['إلغاء المفتاح؟ سيتوقف الخادم الذي يستخدمه.', 'Revoke key? The server that uses it stops at once.'],
  how: ['كيف أربط متجرًا؟', 'How do I connect a store?'],
  how_steps: [
    'أنشئ المتجر ثم مفتاح API الخاص به، ثم افتح دليل الربط: فيه كل قيمة جاهزة للنسخ مع مكان لصقها، وسطر التتبع، وتعليمات كاملة ترسلها للمطور بضغطة واحدة.',
    'Create the store, create its API key, then open the Connection guide: it has every value ready to copy with where to paste it, the tracking line, and a complete brief you can send to your developer in one click.',
  ],
  how_note: ['من خادم المتجر فقط. الترويسة: x-api-key.', 'From the store server only. Header: x-api-key.'],
  last_used: ['آخر استخدام', 'Last used'],
  never_used: ['لم يُستخدم بعد', 'Never used'],
})

/** The texts in the language of the page. */
export function useStoreText() {
  // Reading the language through the hook makes a component render again in the other language
  // when it changes.
  const { lang } = useLanguage()
  // The type of key is taken from the second parameter of STORE_TEXTS, so it follows the table
  // without a list of its own. The function is made anew on each render, so an effect that names
  // it as a dependency would run each time.
  return (key: Parameters<typeof STORE_TEXTS>[1]) => STORE_TEXTS(lang, key)
}
