/*
 * Holds the service level agreement as bilingual sections: the availability aimed for, the order
 * in which support requests are handled, the backups, and what a subscriber may claim. The last
 * section rests on the first, since a discount can be asked for only when the target was missed,
 * so what is excluded from the count there also narrows the claim.
 */
import { legalSection } from './legalSection'

/**
 * The discount follows the time of the interruption, not the size of the miss: six hours down in a
 * 30-day month of 720 hours gives 6/720 of that month's fee, or 1/120. It has to be asked for
 * within thirty days of the month's end. The text leaves cancelling and refunds to the
 * Cancellation and Refund Policy, whose title is typed out here and must follow a change in
 * LEGAL_TITLES. The offline till and the full backup from the settings screen are described as
 * they work for the user, so changes to either belong here too.
 */
export const SERVICE_LEVEL = [
  legalSection(
    'هدف التوافر',
    'Availability target',
    'نستهدف أن تكون الخدمة متاحة [99.5%] من وقت كل شهر ميلادي. لا تُحسب أعمال الصيانة المعلنة مسبقاً، ولا انقطاع الإنترنت أو الأجهزة لديكم، ولا توقف خدمات الجهات الحكومية والبنوك وغيرها مما لا نتحكم فيه. وإذا انقطع الاتصال تواصل نقطة البيع دون اتصال البيع على الجهاز المهيأ لها، ثم ترفع المبيعات عند عودته.',
    'We aim for the service to be available [99.5%] of each calendar month. Maintenance announced beforehand does not count, nor do failures of your own internet connection or devices, or of services of authorities, banks and others that we do not control. When the connection is lost, the offline till goes on selling on a device that was set up for it, and uploads the sales once it is back.',
  ),
  legalSection(
    'الدعم',
    'Support',
    'يُقدَّم الدعم بالعربية والإنجليزية عبر القنوات المعروضة داخل المنصة ومن خلال طلبات الخدمة في دليل الاستخدام. نعالج الطلبات بحسب أثرها: ما يوقف الدخول أو البيع أو إصدار الفواتير أولاً، ثم ما يعطل وظيفة لها بديل، ثم الأسئلة والاقتراحات.',
    'Support is given in Arabic and English through the channels shown inside the platform and through service requests in the user guide. We handle requests by their effect: first what stops signing in, selling or invoicing, then what disturbs a function that can be worked around, then questions and suggestions.',
  ),
  legalSection(
    'النسخ الاحتياطي',
    'Backups',
    'تُنسخ قاعدة البيانات احتياطياً [يومياً] لدى مزوّد الاستضافة لاستعادة الخدمة كلها بعد عطل، ولا تصلح هذه النسخ للرجوع عن تعديل أجراه أحد المستخدمين. لذلك نزّلوا بانتظام النسخة الاحتياطية الكاملة لمنشأتكم من شاشة الإعدادات واحفظوها في مكان آمن.',
    'The database is backed up [daily] by the hosting provider so that the whole service can be restored after a failure. These copies are not meant for undoing what a user changed. So download your company’s full backup from the settings screen regularly, and keep it in a safe place.',
  ),
  legalSection(
    'التعويض',
    'Remedy',
    'إذا لم نبلغ هدف التوافر في شهر ما فلكم أن تطلبوا خلال ثلاثين يوماً من نهايته خصماً من فاتورتكم التالية يعادل رسوم المدة التي انقطعت فيها الخدمة. اذكروا في الطلب أوقات الانقطاع كما لاحظتموها لنطابقها مع سجلاتنا. ولا يمس هذا الخصم حقكم في الإنهاء والاسترداد وفق سياسة الإلغاء والاسترداد.',
    'If we miss the availability target in a month, you may ask within thirty days of its end for a discount on your next invoice that equals the fee for the time the service was down. Name the times of the interruption as you noticed them, so that we can compare them with our records. The discount does not affect your right to cancel and be refunded under the Cancellation and Refund Policy.',
  ),
]
