/*
 * Holds the fixed list of additions that users can ask for, each in Arabic and English. The guide
 * shows them as cards in the order of the array, and a click turns kind and title into the start
 * of a service request.
 */
import type { ServiceRequest } from '../../../foundation/backend/schema'
import type { GuideText } from '../catalogue'

/**
 * Both texts need both languages, as the cards pick one by the current language and have no
 * fallback.
 */
interface GuideAddition {
  /**
   * The React key of the card and the end of its button's test id, as in `guide-ask-integration`;
   * it has to be unique in the list.
   */
  id: string
  /** What kind of request asks for it. */
  kind: ServiceRequest['kind']
  /**
   * Not just the heading of the card: it also becomes the title of the request, in the language of
   * the user. It should therefore make sense without the reason next to it.
   */
  title: GuideText
  /**
   * Appears on the card only and isn't passed on with the wish, so whatever the request must say
   * belongs in the title.
   */
  reason: GuideText
}

/** What the system doesn't do yet, and can be ordered. */
export const GUIDE_ADDITIONS: GuideAddition[] = [
  {
    id: 'servicedesk',
    kind: 'new_service',
    title: {
      ar: 'إدارة الخدمات (تذاكر الدعم واتفاقيات مستوى الخدمة)',
      en: 'Service desk (tickets and SLAs)',
    },
    reason: {
      ar: 'لمن يخدم عملاءه بعد البيع: لكل بلاغ تذكرة وموعد للرد، فلا يُنسى أحد.',
      en: 'For those who serve customers after the sale: each call gets a ticket and a deadline, and nobody is forgotten.',
    },
  },
  {
    id: 'preventive',
    kind: 'new_service',
    title: { ar: 'الصيانة الوقائية المجدولة', en: 'Scheduled preventive maintenance' },
    reason: {
      ar: 'لمن يعتمد عمله على معدات: صيانة في موعدها، كما للمركبات اليوم، قبل أن يتوقف العمل.',
      en: 'For those who depend on equipment: maintenance in time, as vehicles have it today, before the work stops.',
    },
  },
  {
    id: 'contracts',
    kind: 'new_service',
    title: {
      ar: 'المستخلصات المتقدمة وشبكة PERT للمقاولات',
      en: 'Advanced progress billing and PERT networks',
    },
    reason: {
      ar: 'لمقاولي المشاريع الكبيرة: مُدد محسوبة باحتمالاتها، ومستخلصات تشمل الأوامر التغييرية ومقاولي الباطن.',
      en: 'For contractors of large projects: durations with their likelihood, and certificates with variation orders and subcontractors.',
    },
  },
  {
    id: 'bi',
    kind: 'new_service',
    title: { ar: 'لوحات ومؤشرات ذكاء أعمال مخصصة', en: 'Custom BI dashboards' },
    reason: {
      ar: 'لمن يدير عمله بالأرقام: المؤشرات التي تهمك أنت، في شاشة واحدة.',
      en: 'For those who manage by figures: the indicators that matter to you, on one screen.',
    },
  },
  {
    id: 'integration',
    kind: 'integration',
    title: {
      ar: 'تكامل مع أنظمة أو بنوك أو أجهزة بصمة خارجية',
      en: 'Integration with external systems, banks or fingerprint devices',
    },
    reason: {
      ar: 'لمن يستخدم نظاماً آخر أيضاً، ولا يريد إدخال البيانات مرتين.',
      en: 'For those who also work with another system, and don’t want to enter everything twice.',
    },
  },
  {
    id: 'department',
    kind: 'new_department',
    title: {
      ar: 'إدارة أو وحدة جديدة كلياً لنشاطك',
      en: 'A completely new department or module for your business',
    },
    reason: {
      ar: 'لمن لا يجد نشاطه بين الإدارات الحالية: اشرح لنا كيف تعمل اليوم.',
      en: 'For those whose work no department covers: describe it to us as you do it today.',
    },
  },
]
