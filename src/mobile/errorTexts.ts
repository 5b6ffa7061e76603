/*
 * Turns the error codes of refused calls and failed fingerprints into sentences for the employee.
 * Both tables are merged for mobileErrorText, which may add distances to the sentence, while
 * bioErrorText looks only at the fingerprint's own table. Each lookup has a fallback, so an
 * unknown code still gives a readable text.
 */
import type { Refused } from './callMobileApi'
import { BIO_ERROR_TEXTS } from './fingerprint/errorTexts'

/**
 * The keys are the codes that arrive in a refusal's error field, so renaming one here makes that
 * refusal fall back to the general text.
 */
const CALL_ERROR_TEXTS = {
  no_location: 'لم يصل موقعك. فعّل الموقع (GPS) وأعد المحاولة.',
  low_accuracy: 'دقة الموقع ضعيفة. اخرج إلى مكان مكشوف وانتظر لحظات ثم أعد المحاولة.',
  outside_site: 'أنت خارج نطاق موقع العمل، لذلك لم يُسجَّل.',
  already_in: 'سجّلت حضورك اليوم بالفعل.',
  already_done: 'اكتمل حضورك وانصرافك اليوم.',
  not_checked_in: 'سجّل الحضور أولاً.',
  already_out: 'سجّلت انصرافك اليوم بالفعل.',
  too_many: 'محاولات كثيرة. انتظر قليلاً.',
  bad_dates: 'التواريخ غير صحيحة.',
  reason_required: 'اكتب السبب (3 أحرف على الأقل).',
  too_long: 'النص طويل.',
  still_inside: 'ما زلت داخل نطاق العمل.',
  no_supervisor: 'لم يُحدَّد لك مشرف. تواصل مع الموارد البشرية.',
  already_requested: 'لديك طلب إضافي لهذا اليوم بالفعل.',
  bad_minutes: 'مدة الإضافي غير صحيحة.',
  already_decided: 'سبق اتخاذ قرار في هذا الطلب.',
  no_sites: 'لا توجد مواقع عمل معرّفة.',
  not_supervisor: 'هذه الشاشة للمشرفين فقط.',
  bad_date: 'التاريخ غير مسموح.',
  bad_request: 'بيانات غير صحيحة.',
  no_site_assigned: 'لم يُخصَّص لك نطاق عمل. تواصل مع الموارد البشرية لتحديد موقع عملك.',
  already_worked: 'سجّل الموظف حضوره بالفعل في هذا اليوم.',
  already_left: 'سجّل الموظف انصرافه بالفعل في هذا اليوم.',
  day_paid: 'صُرف راتب هذا اليوم، فلا يُحتسب فيه إضافي بعد ذلك. اطلب من الموارد البشرية إضافته حافزًا.',
  cannot_cancel: 'لا يمكن إلغاء هذا الأمر.',
  unauthorized: 'تعذّر التحقق من هذا الجهاز. تأكد أن وقت الهاتف تلقائي، أو أن الموارد البشرية لم تفك ربط جهازك.',
  network: 'تعذّر الاتصال بالخادم. تأكد من الإنترنت ثم أعد المحاولة.',
  server: 'حدث خطأ. حاول لاحقاً.',
  not_allowed: 'هذا النوع من الطلبات غير متاح لك.',
  bad_amount: 'المبلغ غير صحيح.',
  lines_required: 'أضف بندًا واحدًا على الأقل.',
  bad_qty: 'الكمية غير صحيحة.',
  bad_item: 'بيانات البند غير صحيحة.',
  location_required: 'اكتب موقع العطل.',
  route_required: 'اكتب نقطة الانطلاق والوجهة.',
  not_found: 'غير موجود.',
  invalid_code: 'الرقم الوظيفي أو الكود غير صحيح أو انتهت صلاحيته.',
  device_active: 'لديك جهاز مفعّل. اطلب فك الربط من الموارد البشرية.',
  self_quota_used: 'استُخدم التفعيل الذاتي. اطلب كوداً من الموارد البشرية.',
  binding_stopped: 'ربطك موقوف. تواصل مع الموارد البشرية.',
  not_stored: 'تعذّر حفظ التفعيل على هذا الهاتف. وفّر مساحة فارغة، ولا تستخدم التصفح الخاص، ثم أعد المحاولة بالكود نفسه.',
}

/**
 * Where both tables have the same code, the later one wins, so the text for calls replaces the one
 * for fingerprints.
 */
const TEXTS: Record<string, string> = { ...BIO_ERROR_TEXTS, ...CALL_ERROR_TEXTS }
/**
 * Object.hasOwn keeps a code such as 'constructor' from finding something inherited instead of a
 * text.
 */
const textOfCode = (code: string): string => (Object.hasOwn(TEXTS, code) ? TEXTS[code] : TEXTS.server)

/** Why there is no proof of the fingerprint. */
export const bioErrorText = (status: string): string =>
  Object.hasOwn(BIO_ERROR_TEXTS, status)
    ? BIO_ERROR_TEXTS[status as keyof typeof BIO_ERROR_TEXTS]
    : BIO_ERROR_TEXTS.failed

/** What a refusal tells the employee. */
export function mobileErrorText({ error, distance_m, radius_m, gap_m }: Refused): string {
  const text = textOfCode(error)
  // Comes before the check of the code, so a gap is added to whichever text was found, and wins
  // over distance_m. A gap of 0 is still told, as only undefined counts as absent.
  if (gap_m !== undefined) return `${text} (تبعد ${gap_m} م عن حدوده)`
  // Distances belong to 'outside_site' alone. With distance_m 180 and radius_m 100 the employee
  // reads that he is 180 metres away and 100 are allowed.
  if (error !== 'outside_site' || distance_m === undefined) return text
  return `${text} (تبعد ${distance_m} م، المسموح ${radius_m} م)`
}
