/*
 * Supplies the longer lists of the connection guide in Arabic and English: a table of stages and
 * three sets of bullet points. Both constants are plain data keyed by language, so a reader picks
 * the language first and then goes through the arrays in order. The Record types demand both
 * languages but don't compare them, so an entry added to one array and forgotten in the other
 * passes the type check. At present both sides match: eight stages, five fields, three platforms
 * and four tips, in the same order.
 */
import type { Lang } from '../../foundation/text/language'

/** The way from a new store to one that sells: what is done at each stage, and where. */
export const CONNECTION_MAP_STAGES: Record<Lang, [stage: string, what: string, where: string][]> = {
  ar: [
    ['إنشاء المتجر', 'الاسم والعنوان والعملة والنوع', 'هنا أو في تبويب المتاجر'],
    ['إنشاء مفتاح API', 'يظهر المفتاح مرة واحدة', 'زر "إنشاء مفتاح كامل" هنا أو في تبويب المتاجر'],
    [
      'وضع المفتاح في المتجر',
      'متغير بيئة باسم NAVO_KEY على خادم المتجر، ولا يوضع في صفحات المتجر أبدًا',
      'لوحة استضافة المتجر أو ملف الأسرار لدى المطور',
    ],
    ['نشر المنتجات', 'اختر الأصناف وطريقة التسعير ثم انشرها', 'تبويب المنتجات المنشورة'],
    ['ربط الكتالوج والطلبات والدفع', 'يشغّل المطور الأمثلة أدناه أو يستلم التعليمات الكاملة', 'خادم المتجر'],
    [
      'تفعيل التتبع',
      'فعّل التتبع والصق سطرًا واحدًا في ترويسة صفحات المتجر',
      'قسم التتبع أدناه ثم ترويسة قالب المتجر قبل إغلاق head',
    ],
    ['التجربة', 'أرسل طلبًا تجريبيًا وخبر دفع', 'تبويبا الطلبات والمالية'],
    ['التشغيل المباشر', 'بدّل بيئة المتجر إلى مباشر', 'تعديل المتجر'],
  ],
  en: [
    ['Create the store', 'Name, address, currency and type', 'Here or in the Stores tab'],
    ['Create the API key', 'The key is shown once', 'The "Create full key" button here or the Stores tab'],
    [
      'Put the key in the store',
      'An environment variable named NAVO_KEY on the store server, never in store pages',
      "The store's hosting panel or the developer's secrets file",
    ],
    ['Publish products', 'Pick items and a pricing mode, then publish', 'The Published products tab'],
    [
      'Connect catalogue, orders and payment',
      'The developer runs the samples below or receives the complete brief',
      'The store server',
    ],
    [
      'Turn tracking on',
      'Enable tracking and paste one line into the head of the store pages',
      'The tracking section below, then the theme header before the closing head tag',
    ],
    ['Test', 'Send a test order and a payment notice', 'The orders and finance tabs'],
    ['Go live', "Switch the store's environment to live", "The store's editor"],
  ],
}

/**
 * The shape for one language. The arrays hold finished sentences without ids, so an entry is known
 * by its position alone, and the two languages have to keep the same order to say the same thing.
 */
interface Points {
  /**
   * Each entry starts with the field's name as it stands in the request body, followed by a colon
   * and the explanation. The names stay in English in the Arabic list too, because the developer
   * has to type them exactly so. A field renamed in the API samples has to be renamed in both
   * lists.
   */
  fields: string[]
  /**
   * Places for the tracking line by kind of site, since the head of a page is reached differently
   * on each.
   */
  platforms: string[]
  /**
   * NAVO_KEY in these tips is the same variable name that the Python sample reads and that the
   * brief and the stage table give. Changing it in one place would send developers to a variable
   * that the samples don't read.
   */
  tips: string[]
}

/**
 * The retry tip has to agree with the brief: 429, 500 and not_accepted are worth another attempt,
 * whereas the brief calls order_rejected final.
 */
export const GUIDE_POINTS: Record<Lang, Points> = {
  ar: {
    fields: [
      'external_id: رقم الطلب في المتجر. فريد لكل متجر.',
      'items: المنتجات. لكل منها listing_id وqty أكبر من صفر.',
      'total: إجمالي المتجر للمقارنة فقط. إن اختلف عن NAVO نُبّه الموظفون.',
      'payment: اختياري. method (card, mada, apple_pay, wallet, bank_transfer, cod, other) وgateway وstatus وamount وreference وfee.',
      'payment.status: القيمة paid متى وصل المبلغ، وقبله authorized أو failed.',
    ],
    platforms: [
      'موقع خاص: ملف القالب الرئيسي الذي يحتوي وسم head.',
      'ووردبريس / ووكومرس: ملف ترويسة القالب الفرعي، أو إضافة تدرج الأكواد في head.',
      'منصات المتاجر المستضافة (سلة وزد وشوبيفاي وغيرها): خانة الكود المخصص أو التتبع أو الترويسة في إعدادات المنصة.',
    ],
    tips: [
      'احفظ المفتاح في متغير بيئة على الخادم (NAVO_KEY)، لا في الكود ولا في صفحات المتجر.',
      'مفتاح لكل متجر ولكل نظام. إن تسرب مفتاح فألغه من تبويب المتاجر وأنشئ غيره.',
      'أعد المحاولة عند 429 و500 وnot_accepted. إعادة الإرسال آمنة لأن NAVO يمنع التكرار.',
      'جرّب والمتجر في الوضع التجريبي أولًا، ثم بدّله إلى مباشر.',
    ],
  },
  en: {
    fields: [
      'external_id: the order number in the store. Unique per store.',
      'items: the products. Each needs a listing_id and a qty above zero.',
      'total: the store total, for comparison only. If it differs from NAVO the staff are warned.',
      'payment: optional. method (card, mada, apple_pay, wallet, bank_transfer, cod, other), gateway, status, amount, reference, fee.',
      'payment.status: paid once the money has come; before that authorized or failed.',
    ],
    platforms: [
      'Custom-built site: the main template file that holds the head tag.',
      "WordPress / WooCommerce: the child theme's header file, or a plugin that inserts code into the head.",
      "Hosted store platforms (Salla, Zid, Shopify and others): a custom code, tracking or header box in the platform's settings.",
    ],
    tips: [
      'Keep the key in a server environment variable (NAVO_KEY), not in code or store pages.',
      'One key per store and per system. If a key leaks, revoke it in the Stores tab and create another.',
      'Retry on 429, 500 and not_accepted. Re-sending is safe because NAVO prevents duplicates.',
      'Test with the store in test mode first, then switch it to live.',
    ],
  },
}
