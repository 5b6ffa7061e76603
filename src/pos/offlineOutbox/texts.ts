import { moduleTexts } from '../../foundation/text/moduleTexts'

/** Why the server refuses a sale, by the code behind "pos_checkout:". */
export const CHECKOUT_REFUSALS = moduleTexts({
  empty_cart: ['السلة فارغة.', 'The cart is empty.'],
  payment_mismatch: ['مبلغ الدفع لا يطابق الإجمالي.', 'Payment does not match the total.'],
  total_mismatch: ['الإجمالي لا يطابق الأرقام.', 'Total does not match the figures.'],
  subtotal_mismatch: ['مجموع البنود لا يطابق الفاتورة.', 'Line totals do not match the invoice.'],
  vat_mismatch: ['قيمة الضريبة غير منطقية.', 'The VAT amount is not plausible.'],
  shift_not_open: ['الوردية غير مفتوحة.', 'The shift is not open.'],
  discount_cap: ['الخصم يتجاوز الحد المسموح لنقطة البيع.', 'Discount exceeds the register limit.'],
  card_ref_required: [
    'رقم عملية البطاقة مطلوب في هذه النقطة.',
    'A card approval reference is required on this register.',
  ],
  serial_unavailable: ['الرقم التسلسلي المختار بيع بالفعل.', 'That serial number was already sold.'],
  bad_line: ['بند غير صالح في السلة.', 'Invalid cart line.'],
  negative_amount: ['مبلغ غير صالح.', 'Invalid amount.'],
  discount_amount_cap: [
    'الخصم يتجاوز السقف المحدد من الحسابات للفاتورة.',
    'Discount exceeds the ceiling set by accounting for one invoice.',
  ],
  discount_mismatch: ['قيمة الخصم لا تطابق الحساب.', 'Discount does not match the calculation.'],
  vat_rate_not_allowed: [
    'هذا الصنف ليس بضريبة 15%؛ استخدم شاشة الفواتير العادية.',
    'This item is not standard-rated (15%); use the normal invoice screen.',
  ],
  unknown_item: ['صنف غير موجود في المخزون.', 'Item not found in inventory.'],
  insufficient_stock: ['الكمية غير متوفرة في المخزون.', 'Not enough stock.'],
  offline_time_in_future: ['وقت الجهاز غير صحيح؛ صحّح ساعة الجهاز.', 'Device clock is wrong; fix the device time.'],
  business_date_in_future: ['تاريخ العمل في المستقبل.', 'Business date is in the future.'],
  business_date_before_shift: ['تاريخ البيع قبل فتح الوردية.', 'The sale is dated before its shift was opened.'],
  business_date_in_past: [
    'تاريخ البيع أقدم من يوم البيع؛ صحّح تاريخ الجهاز.',
    'The sale is dated before the day on which it was made. Correct the date of the device.',
  ],
  offline_time_in_past: [
    'بقي هذا البيع على الجهاز مع أن الشبكة كانت متاحة بعده.',
    'This sale stayed on the device although the network was back afterwards.',
  ],
  period_locked: ['الفترة المحاسبية لتاريخ البيع مقفلة.', 'The accounting period of this date is locked.'],
  register_not_allowed: ['لا تملك صلاحية على نقطة البيع هذه.', 'You have no access to this register.'],
  price_not_allowed: ['لا تملك صلاحية تعديل السعر.', 'You may not override prices.'],
  price_without_reason: ['عُدّل سعر دون سبب مسجّل.', 'A price was changed without a recorded reason.'],
  price_changed: [
    'تغيّر سعر أحد الأصناف؛ احذفه من السلة ثم أضفه من جديد.',
    'The price of an item has changed. Remove it from the cart and add it again.',
  ],
  other_cashier: [
    'هذا البيع من وردية زميل؛ يرفعه هو أو المدير.',
    'This sale belongs to a colleague’s shift. The colleague or a manager has to upload it.',
  ],
  shift_long_closed: [
    'مضى أكثر من يوم على إغلاق وردية هذا البيع؛ يرفعه المدير.',
    'The shift of this sale was closed more than a day ago: a manager uploads it.',
  ],
  written_off: ['استُبعد هذا البيع بعد مراجعته.', 'This sale was written off after a review.'],
})

export const checkoutText = moduleTexts({
  rejected: ['رُفض البيع: {code}', 'Sale rejected: {code}'],
  unconfirmed: [
    'تعذّر تأكيد البيع. اضغط «تأكيد» مرة أخرى: لن تتكرر الفاتورة.',
    'Could not confirm the sale. Press confirm again: the invoice will not be duplicated.',
  ],
  negative_stock: ['المخزون سالب للصنف {code}', 'negative stock for {code}'],
  lots_short: ['دفعات {code} لا تغطي الكمية', 'lots of {code} do not cover the quantity'],
  warnings: ['صدرت الفاتورة {number}. تنبيه: {list}.', 'Invoice {number} issued. Heads-up: {list}.'],
  short: [
    'لا يوجد اتصال والكمية المتاحة محليًا لا تكفي: {list}.',
    'Offline and the locally known stock is not enough: {list}.',
  ],
  not_stored: [
    'تعذّر حفظ البيع على هذا الجهاز. لا تسلّم البضاعة.',
    'Could not store the sale on this device. Do not hand over the goods.',
  ],
  kept: [
    'حُفظ البيع على الجهاز برقم مؤقت {number}. سيُرفع تلقائيًا عند عودة الاتصال.',
    'Sale kept on this device as {number}. It uploads automatically when the link returns.',
  ],
  uploaded: [
    'رُفعت {count:فاتورة واحدة|فاتورتان|# فواتير|# فاتورة} وتحدّث المخزون والحسابات.',
    '{count:# sale|# sales} uploaded; stock and accounts updated.',
  ],
  refused: [
    'فواتير رفضها الخادم وتحتاج إلى مراجعة المدير: {count}',
    '{count:# sale was refused by the server and needs|# sales were refused by the server and need} a manager review.',
  ],
  for_others: [
    'على هذا الجهاز مبيعات {names}: تُرفع حين يسجّل المدير الدخول هنا، أو صاحبها خلال يوم من إغلاق ورديته.',
    'Sales of {names} wait on this device until a manager signs in here, or their cashier within a day of his shift.',
  ],
  interrupted: [
    'أُغلقت الصفحة قبل اكتمال بيع، وقد حُفظ برقم {list}. اطبع إيصاله للعميل ولا تُعد البيع.',
    'The page closed before a sale was through. It is kept as {list}: print its receipt, and don’t sell it again.',
  ],
  sign_in_to_upload: [
    'سجّل الدخول بحساب له صلاحية البيع هنا لتُرفع الفواتير المحفوظة على هذا الجهاز.',
    'Sign in as somebody who may sell here, so that the sales kept on this device can be uploaded.',
  ],
  sign_in: ['تسجيل الدخول', 'Sign in'],
})
