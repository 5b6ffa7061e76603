import { moduleTexts } from '../../foundation/text/moduleTexts'

export const tillText = moduleTexts({
  not_ready: ['الكاشير دون اتصال غير جاهز', 'Offline till not ready'],
  how_to_prepare: [
    'افتح نقطة البيع وأنت متصل بالإنترنت مرة واحدة على هذا الجهاز (مع وردية مفتوحة) ليحفظ الأصناف والأسعار، ثم يعمل هذا الوضع دون إنترنت.',
    'Open the POS once on this device while online with an open shift so it can store products and prices. Then this mode works without internet.',
  ],
  back: ['العودة للنظام', 'Back to the system'],

  online: ['متصل', 'Online'],
  offline: ['دون اتصال', 'Offline'],
  waiting: ['فواتير بانتظار الرفع', 'Waiting to upload'],
  need_review: ['تحتاج مراجعة', 'need review'],
  upload: ['رفع الآن', 'Upload now'],
  shift_closed: [
    'أُغلقت ورديتك. افتح وردية جديدة من النظام وأنت متصل بالإنترنت لتبيع.',
    'Your shift was closed. To go on selling, open a new one in the system while online.',
  ],
  updated: ['آخر تحديث للأصناف', 'Products updated'],
  now: ['الآن', 'now'],
  hours_ago: ['قبل {hours:ساعة واحدة|ساعتين|# ساعات|# ساعة}', '{hours} h ago'],
  system: ['النظام', 'System'],
  uploaded: ['رُفعت {count:فاتورة واحدة|فاتورتان|# فواتير|# فاتورة}.', '{count:# sale|# sales} uploaded.'],
  skipped_serial: [
    '{count:صنف واحد بأرقام تسلسلية لا يُباع|صنفان بأرقام تسلسلية لا يُباعان|# أصناف بأرقام تسلسلية لا تُباع|# صنفًا بأرقام تسلسلية لا يُباع|# صنف بأرقام تسلسلية لا يُباع} دون اتصال.',
    '{count:# serial-numbered product|# serial-numbered products} cannot be sold offline.',
  ],

  search: ['امسح الباركود أو اكتب اسم الصنف', 'Scan a barcode or type a product'],
  available: ['المتاح', 'Available'],
  no_stock: ['الكمية المتاحة محليًا لا تكفي.', 'Not enough locally known stock.'],
  new_service: [
    'الخدمة التي لم تُبع من قبل تُباع أول مرة في نقطة البيع داخل النظام، ثم تُباع هنا.',
    'A service that was never sold is sold the first time at the point of sale in the system, and here from then on.',
  ],
  no_product: ['لا يوجد صنف بهذا الرمز.', 'No product with this code.'],
  none_found: ['لا توجد أصناف مطابقة.', 'No matching products.'],

  empty: ['السلة فارغة', 'Cart is empty'],
  less: ['إنقاص', 'Less'],
  quantity: ['الكمية', 'Quantity'],
  more: ['زيادة', 'More'],
  remove: ['حذف', 'Remove'],
  discount: ['خصم الفاتورة %', 'Invoice discount %'],
  over_discount: ['الحد المسموح {cap}%', 'Maximum allowed {cap}%'],
  vat: ['الضريبة', 'VAT'],
  total: ['الإجمالي', 'Total'],
  pay: ['دفع', 'Pay'],
  unsold: ['في السلة أصناف لم تُبع بعد.', 'The cart holds items that aren’t sold yet.'],

  payment: ['الدفع', 'Payment'],
  cash: ['نقد مستلم', 'Cash received'],
  card: ['مبلغ البطاقة', 'Card amount'],
  card_ref: ['رقم موافقة البطاقة', 'Card approval number'],
  cancel: ['إلغاء', 'Cancel'],
  confirm: ['تأكيد', 'Confirm'],
  short: ['المبلغ المدفوع أقل من الإجمالي.', 'Amount paid is less than the total.'],
  invalid: ['مبلغ غير صالح.', 'Invalid amount.'],
  card_ref_required: ['رقم موافقة البطاقة مطلوب.', 'Card approval number required.'],
  not_stored: [
    'تعذّر الحفظ على الجهاز. لا تسلّم البضاعة.',
    'Could not store the sale on this device. Do not hand over the goods.',
  ],

  saved: ['تم حفظ البيع على الجهاز', 'Sale saved on this device'],
  provisional_no: ['رقم الإيصال المؤقت', 'Provisional receipt no.'],
  change: ['الباقي', 'Change'],
  official_later: [
    'الرقم الرسمي للفاتورة يصدر عند الرفع للنظام.',
    'The official invoice number is issued when it uploads.',
  ],
  print: ['طباعة', 'Print'],
  new_sale: ['بيع جديد', 'New sale'],

  stored: ['الفواتير المحفوظة على الجهاز', 'Sales stored on this device'],
})
