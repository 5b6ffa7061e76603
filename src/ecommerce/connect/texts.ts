/*
 * Holds the wording of the connection guide as pairs, Arabic first and English second, and gives
 * components a lookup in the language of the page. The table is built once when the module loads
 * and turned by moduleTexts into a function of language and key. useConnectText reads the current
 * language and fills in that first argument, so a component passes just the key. Swapping the two
 * halves of a pair would still type-check and show the wrong language, so their order has to be
 * kept by hand.
 */
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Names follow groups. step_ and hint_ have one text for each ChecklistKey, so a new step there
 * needs two entries here. A kit_ label goes with the place_ text that says where its value
 * belongs. The placeholders {done} and {total} carry the names of the counts that
 * connectionChecklist returns and have to be spelled alike in both languages. In the Arabic
 * platforms_note the routes go through ltr, because a leading slash has no direction of its own
 * and would be drawn on the wrong side of the word in a right-to-left sentence.
 */
export const ECOM_CONNECT_TEXTS = moduleTexts({
  title: ['دليل الربط', 'Connection guide'],
  intro: ['اربط متجرًا خطوة بخطوة', 'Connect a store step by step'],
  intro_note: [
    'اتبع الخطوات بالترتيب. تتحول كل خطوة إلى علامة صح تلقائيًا متى تحقق النظام منها. مفتاح API مكانه خادم المتجر فقط، ولا يوضع في صفحات يراها الزائر.',
    'Follow the steps in order. Each one turns into a tick automatically once the system can verify it. The API key belongs on the store server only, never in pages the visitor can see.',
  ],
  no_store: [
    'تعمل هذه الصفحة حتى قبل وجود أي متجر. الأمثلة أدناه تستخدم مفتاحًا وهميًا للتوضيح.',
    'This page works even before any store exists. The samples below use a dummy key for illustration.',
  ],

  map: ['خريطة الربط: ماذا تفعل وأين', 'Connection map: what to do and where'],
  stage: ['المرحلة', 'Stage'],
  what: ['ماذا تفعل', 'What you do'],
  where: ['أين', 'Where'],

  first_store: ['المتجر الأول: أدخل بياناته هنا', 'First store: enter its details here'],
  first_store_note: [
    'بعد الحفظ يظهر المتجر في القائمة وتبدأ بقية الخطوات بالعمل. يُستخدم النطاق للتحقق من مصدر أحداث التتبع. ويُقترح المعرّف من الاسم متى كُتب بأحرف إنجليزية.',
    'After saving, the store appears in the list and the remaining steps start working. The domain is used to verify where tracking events come from. The identifier is suggested from the name in lowercase English letters.',
  ],
  save_store: ['حفظ المتجر', 'Save store'],
  another_store: ['إضافة متجر آخر', 'Add another store'],
  choose_store: ['اختر المتجر', 'Choose the store'],
  completed: ['المكتمل: {done} من {total}', 'Completed: {done} of {total}'],

  step_store: ['المتجر منشأ ونشط', 'Store created and active'],
  hint_store: [
    'من "المتاجر والمفاتيح" أنشئ المتجر واجعله نشطًا.',
    'In "Stores & keys" create the store and set it to active.',
  ],
  step_key: ['مفتاح API نشط', 'An active API key'],
  hint_key: [
    'اضغط "إنشاء مفتاح كامل" أدناه. يظهر المفتاح مرة واحدة فانسخه فورًا.',
    'Press "Create full key" below. The key is shown once, so copy it at once.',
  ],
  step_products: ['منتجات منشورة في الكتالوج', 'Products published in the catalogue'],
  hint_products: [
    'من "المنتجات المنشورة" انشر منتجًا واحدًا على الأقل. المتجر يقرأ السعر منك.',
    'In "Published products" publish at least one product. The store reads the price from you.',
  ],
  step_ping: ['اتصل المتجر فعليًا بنظام NAVO بالمفتاح', 'The store has really called NAVO with the key'],
  hint_ping: [
    'شغّل مثال "التحقق من الاتصال" من خادم المتجر. تظهر العلامة تلقائيًا عند النجاح.',
    'Run the "Check connection" sample from the store server. It ticks by itself on success.',
  ],
  step_order: ['وصل طلب تجريبي من المتجر', 'A test order arrived from the store'],
  hint_order: [
    'أرسل طلبًا تجريبيًا بمثال "إرسال طلب". يظهر في الطلبات الواردة.',
    'Send a test order with the "Send an order" sample. It appears in Incoming orders.',
  ],
  step_payment: ['وصل خبر دفع من المتجر', 'A payment notice arrived from the store'],
  hint_payment: [
    'عندما تؤكد البوابة الدفع، أرسل مثال "خبر الدفع". يجب أن يكون الطلب مقبولًا في NAVO.',
    'When the gateway confirms payment, send the "Payment notice" sample. The order must already be accepted in NAVO.',
  ],
  step_tracking: ['تتبع الزوار مفعّل', 'Visitor tracking is on'],
  hint_tracking: [
    'فعّل التتبع والصق السطر الصغير في صفحات المتجر.',
    'In Marketing turn tracking on and paste the small line into the store pages.',
  ],
  step_live: ['المتجر في الوضع المباشر', 'Store is in live mode'],
  hint_live: [
    'بعد تجربة ناجحة بدّل البيئة من تجريبي إلى مباشر في إعدادات المتجر.',
    'After a good test switch the environment from test to live in the store settings.',
  ],
  open_stores: ['افتح المتاجر والمفاتيح', 'Open Stores & keys'],
  open_listings: ['افتح المنتجات المنشورة', 'Open Published products'],
  open_marketing: ['افتح التسويق والتتبع', 'Open Marketing & tracking'],

  kit: ['بيانات الربط الجاهزة للنسخ', 'Copy-ready connection details'],
  kit_note: ['انسخ كل قيمة إلى المكان المكتوب بجانبها.', 'Copy each value to the place written next to it.'],
  brief: ['نسخ التعليمات الكاملة للمطور', 'Copy the complete brief for the developer'],
  brief_copied: ['نُسخت التعليمات. أرسلها للمطور كما هي.', 'Brief copied. Send it to your developer as it is.'],
  kit_address: ['عنوان API', 'API address'],
  place_address: ['إعدادات خادم المتجر أو كود الربط', 'Store server settings or the integration code'],
  kit_header: ['اسم ترويسة المفتاح', 'Key header name'],
  place_header: ['كل طلب يرسله خادم المتجر', 'Every request the store server sends'],
  kit_key: ['مفتاح API', 'API key'],
  key_hidden: [
    'يظهر مرة واحدة عند الإنشاء. أنشئ مفتاحًا بالزر أدناه',
    'Shown once when created. Create a key with the button below',
  ],
  place_key: [
    'متغير البيئة NAVO_KEY على خادم المتجر (سري)',
    'Environment variable NAVO_KEY on the store server (secret)',
  ],
  kit_slug: ['معرّف المتجر', 'Store identifier'],
  place_slug: ['للمرجع فقط. المفتاح يعرّف المتجر بنفسه', 'Reference only. The key identifies the store by itself'],
  kit_line: ['سطر التتبع', 'Tracking line'],
  place_line: ['ترويسة قالب المتجر (قبل وسم إغلاق head)', 'Store theme header (before the closing head tag)'],

  keys: ['مفاتيح هذا المتجر', 'Keys of this store'],
  create_full: ['إنشاء مفتاح كامل', 'Create full key'],
  keys_note: [
    'مفتاح واحد بالصلاحيتين: قراءة الكتالوج وإرسال الطلبات. يمكنك إنشاء مفاتيح أضيق لاحقًا من تبويب المتاجر.',
    'One key with both scopes: read the catalogue and send orders. You can create narrower keys later in the Stores tab.',
  ],

  tracking: ['تتبع زوار المتجر', 'Store visitor tracking'],
  tracking_off: ['التتبع غير مفعّل لهذا المتجر.', 'Tracking is not enabled for this store.'],
  enable_tracking: ['تفعيل التتبع', 'Enable tracking'],
  paste_line: [
    'الصق هذا السطر مرة واحدة في head لقالب المتجر (داخل الوسم وقبل إغلاقه) ليظهر في كل صفحة.',
    'Paste this line once in the head of the store theme (inside the head tag, before it closes) so it appears on every page.',
  ],
  domain_missing: [
    'سجّل نطاق المتجر في تعديل المتجر، وإلا رُفضت أحداث التتبع.',
    'Register the store domain in Edit store, otherwise tracking events are refused.',
  ],
  tracking_note: [
    'لا يجمع التتبع أي بيانات شخصية ولا يعمل إلا من نطاق المتجر المسجل. تظهر الأرقام في تبويب التسويق.',
    'Tracking collects no personal data and only works from the registered store domain. Numbers appear in the Marketing tab.',
  ],

  base: ['العنوان الأساسي', 'Base address'],
  header: ['الترويسة المطلوبة في كل طلب', 'Header required on every request'],
  language: ['لغة الأمثلة', 'Sample language'],
  ping: ['1) التحقق من الاتصال', '1) Check connection'],
  ping_note: [
    'يؤكد أن المفتاح صالح والمتجر نشط. النجاح: ok = true.',
    'Confirms the key is valid and the store is active. Success: ok = true.',
  ],
  catalog: ['2) قراءة الكتالوج (المنتجات والأسعار المحسوبة)', '2) Read the catalogue (products and computed prices)'],
  catalog_note: [
    'يرجع المنتجات المنشورة مع listing_id لكل منها والسعر الذي يحسبه NAVO. اعرض هذا السعر في المتجر.',
    'Returns the published products with each listing_id and the price NAVO computes. Show this price in the store.',
  ],
  order: ['3) إرسال طلب', '3) Send an order'],
  order_note: [
    'أرسل الطلب بعد إتمامه في المتجر. رقم الطلب في المتجر (external_id) يمنع التكرار: إعادة إرسال المحتوى نفسه لا تنشئ طلبًا ثانيًا أبدًا. يعيد NAVO حساب الأسعار والإجماليات ولا يعتمد أرقام المتجر.',
    'Send the order once it is placed in the store. The store order number (external_id) prevents duplicates: re-sending the same content never creates a second order. NAVO recomputes prices and totals and never trusts the store figures.',
  ],
  status: ['4) خبر الدفع', '4) Payment notice'],
  status_note: [
    'أرسله عند وصول الدفع. مرجع العملية إلزامي ويمنع احتساب الدفعة مرتين. لا تُسجَّل الدفعة إلا لطلب مقبول في NAVO، وإلا يرجع not_accepted: أعد المحاولة لاحقًا. أما order_rejected فنهائي: لا تُعد المحاولة وأعد المبلغ إلى المشتري.',
    'Send it when payment arrives. The transaction reference is required and prevents counting a payment twice. A payment is recorded only for an order already accepted in NAVO, otherwise you get not_accepted: retry later. order_rejected is final: don’t retry, and return the money to the buyer.',
  ],

  fields: ['مرجع الحقول', 'Field reference'],
  errors: ['رموز الأخطاء', 'Error codes'],
  code: ['الرمز', 'Code'],
  meaning: ['المعنى والحل', 'Meaning and fix'],
  platforms: ['أين يوضع السطر في كل منصة', 'Where to paste the line on each platform'],
  platforms_note: [
    `للطلبات والدفع ترسل المنصات المستضافة إشعارًا (webhook) عند إنشاء الطلب أو دفعه. يستقبله برنامج وسيط صغير على خادم ويعيد إرساله إلى ${ltr('/orders')} و${ltr('/order-status')} بالمفتاح.`,
    'For orders and payment, hosted platforms send a notification (webhook) when an order is created or paid. A small middleware on a server receives it and forwards it to /orders and /order-status with the key.',
  ],
  tips: ['نصائح الأمان', 'Security tips'],
  copy: ['نسخ', 'Copy'],
  copied: ['تم النسخ', 'Copied'],
})

/** The texts in the language of the page. */
export function useConnectText() {
  // Being a hook, this ties useConnectText to the rules of hooks: call it at the top level of a
  // component or of another hook, not in a loop, a condition or an event handler. The function it
  // returns is an ordinary one and may be used in all of these.
  const { lang } = useLanguage()
  // The key's type is taken from the second parameter of ECOM_CONNECT_TEXTS, so there is no
  // separate list of keys to keep up to date. For 'copy' an English page gets 'Copy' and an Arabic
  // page the first half of the pair. A new function is made on each call of the hook, so listing
  // it as a dependency of an effect or a memo would make that run again on every render.
  return (key: Parameters<typeof ECOM_CONNECT_TEXTS>[1]) => ECOM_CONNECT_TEXTS(lang, key)
}
