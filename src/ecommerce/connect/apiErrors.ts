/** What the stores' server API refuses by, with the HTTP status and what developers are told of it. */
export const API_ERROR_CODES = {
  unauthorized: {
    http: 401,
    ar: 'المفتاح خاطئ أو ملغى أو منتهي. أنشئ مفتاحًا جديدًا.',
    en: 'The key is wrong, revoked or expired. Create a new one.',
  },
  forbidden: {
    http: 403,
    ar: 'المفتاح لا يملك هذه الصلاحية (مثلًا لا يستطيع إرسال الطلبات).',
    en: 'The key lacks this scope (for example it cannot send orders).',
  },
  store_inactive: {
    http: 403,
    ar: 'المتجر موقوف أو مؤرشف في NAVO.',
    en: 'The store is paused or archived in NAVO.',
  },
  rate_limited: {
    http: 429,
    ar: 'تجاوزت الحد المسموح في الدقيقة. انتظر ثم أعد المحاولة (ترويسة retry-after).',
    en: 'Per-minute limit exceeded. Wait and retry (retry-after header).',
  },
  bad_request: {
    http: 400,
    ar: 'شكل البيانات غير صحيح. راجع الأمثلة.',
    en: 'The data shape is wrong. Check the samples.',
  },
  bad_item: {
    http: 400,
    ar: 'أحد أصناف الطلب غير صحيح. الحقل index يحدد أيها.',
    en: 'An item in the order is invalid. The index field tells which.',
  },
  reference_required: { http: 400, ar: 'أضف payment.reference.', en: 'Add payment.reference.' },
  order_not_found: {
    http: 404,
    ar: 'لا يوجد طلب بهذا external_id لهذا المتجر. أرسل الطلب أولًا.',
    en: 'No order with this external_id for this store. Send the order first.',
  },
  conflict: {
    http: 409,
    ar: 'نفس external_id بمحتوى مختلف. لا يمكن تغيير الطلب بعد إرساله.',
    en: 'Same external_id with different content. An order cannot be changed once sent.',
  },
  not_accepted: {
    http: 422,
    ar: 'لم يُقبل الطلب في NAVO بعد. أعد إرسال خبر الدفع لاحقًا.',
    en: 'The order is not accepted in NAVO yet. Resend the payment notice later.',
  },
  order_rejected: {
    http: 422,
    ar: 'رُفض الطلب في NAVO نهائيًا. لا تُعد الإرسال، وأعد المبلغ إلى المشتري.',
    en: 'The order was rejected in NAVO for good. Don’t retry; return the money to the buyer.',
  },
  account_missing: {
    http: 422,
    ar: 'حساب ناقص في دليل حسابات المنشأة. يصلحه المحاسب في شاشة المالية.',
    en: 'A ledger account is missing in the company. The accountant fixes it in the Finance screen.',
  },
  payload_too_large: {
    http: 413,
    ar: 'حجم البيانات أكبر من 100 ألف حرف.',
    en: 'Body is larger than 100k characters.',
  },
  internal_error: {
    http: 500,
    ar: 'خطأ مؤقت. أعد المحاولة، وإن استمر أرسل request_id للدعم.',
    en: 'Temporary error. Retry; if it persists send the request_id to support.',
  },
} as const

/**
 * The codes as a union that follows the table, so a new entry widens it by itself. An entry needs
 * http, ar and en, because GuideReference reads the status and picks the meaning by language. The
 * code, not the status, tells the cases apart: 400 stands for bad_request, bad_item and
 * reference_required, and under 422 not_accepted asks for another try later while order_rejected
 * says not to retry. Renaming a key changes the code that developers read in the guide.
 */
export type ApiError = keyof typeof API_ERROR_CODES
