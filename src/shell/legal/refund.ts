/*
 * Holds the cancellation and refund policy as bilingual sections, in the order in which a
 * subscriber meets the questions: how to cancel, what comes back within the first seven days, what
 * comes back later, and how it is paid. The second and third sections divide the time between them
 * and have to be changed together.
 */
import { legalSection } from './legalSection'

/**
 * The seven days stand in two headings and in the text, in both languages. A full refund needs
 * both conditions, cancelling in time and not having used the service, while a trial before paying
 * doesn't count as use. Later refunds cover only the time that remains: if the service is
 * discontinued after 20 days of a 30-day period, the fee for 10 days goes back, a third of it.
 */
export const REFUND = [
  legalSection(
    'إلغاء الاشتراك',
    'Cancelling',
    'يمكن لصاحب الحساب إلغاء الاشتراك في أي وقت بإبلاغنا عبر قنوات الدعم المعروضة داخل المنصة. تبقى الخدمة متاحة حتى نهاية المدة المدفوعة، ولا تُجدَّد بعدها ولا يُخصم أي مبلغ تلقائياً. نزّلوا نسخة من بياناتكم قبل انتهاء المدة.',
    'The account’s owner can cancel the subscription at any time by telling us through the support channels shown inside the platform. The service stays available until the end of the period that was paid for; it is not renewed after that, and nothing is charged automatically. Download a copy of your data before the period ends.',
  ),
  legalSection(
    'الاسترداد خلال سبعة أيام',
    'Refund within seven days',
    'من ألغى اشتراكه خلال سبعة أيام من التعاقد ولم يكن قد استخدم الخدمة أو انتفع بها استرد ما دفعه كاملاً، وهو الحق الذي يقرره نظام التجارة الإلكترونية للمستهلك، ونمنحه لكل مشترك. وتجربة الخدمة قبل الدفع لا تُسقط هذا الحق.',
    'Whoever cancels within seven days of the agreement, without having used or benefited from the service, gets back everything that was paid. The E-Commerce Law gives this right to consumers; we give it to every subscriber. Trying the service before paying does not take it away.',
  ),
  legalSection(
    'بعد الأيام السبعة',
    'After seven days',
    'لا تُرد رسوم المدة الجارية بعد ذلك إلا إذا تعذّر عليكم استخدام الخدمة لسبب يرجع إلينا ولم نعالجه خلال مدة معقولة، أو أوقفنا الخدمة، أو عدّلنا الشروط بما لا تقبلونه. في هذه الأحوال نرد ما يقابل المدة المتبقية. ولا يمس ذلك أي حق يقرره لكم النظام.',
    'After that, the fee of the current period is refunded only if you could not use the service for a reason that lies with us and that we did not remedy within a reasonable time, if we discontinue the service, or if we change the terms in a way that you do not accept. We then refund the part for the remaining time. None of this limits a right that the law gives you.',
  ),
  legalSection(
    'كيف يُرد المبلغ',
    'How refunds are paid',
    'نرد المبلغ بوسيلة الدفع نفسها ما أمكن، خلال [14] يوماً من قبول الطلب، ونصدر عنه إشعاراً دائناً ضريبياً يرتبط بالفاتورة الأصلية. يُقدَّم الطلب عبر قنوات الدعم مع رقم الفاتورة.',
    'We refund by the same means of payment where possible, within [14] days of accepting the request, and issue a tax credit note that refers to the original invoice. Send the request through the support channels with the number of the invoice.',
  ),
]
