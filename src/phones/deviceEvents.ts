import type { DeviceAuditLog } from '../foundation/backend/schema'
import { typeLabel } from '../foundation/reference/requestTypes'
import { translate } from '../foundation/text/dictionary'
import type { Bilingual, Lang } from '../foundation/text/language'
import { agentName, STOP_REASONS } from './deviceRows'

export const DEVICE_EVENTS: Record<DeviceAuditLog['event'], Bilingual> = {
  self_code_issued: { ar: 'طلب كود (تفعيل ذاتي)', en: 'Code requested (self)' },
  self_request_denied: { ar: 'طلب مرفوض', en: 'Request denied' },
  hr_code_issued: { ar: 'كود من الموارد البشرية', en: 'Code issued by HR' },
  hr_request_denied: { ar: 'طلب كود مرفوض', en: 'HR code denied' },
  activation_ok: { ar: 'تفعيل ناجح', en: 'Activation succeeded' },
  activation_failed: { ar: 'محاولة تفعيل فاشلة', en: 'Failed activation' },
  code_locked: { ar: 'قُفل الكود (محاولات خاطئة)', en: 'Code locked (wrong tries)' },
  device_revoked: { ar: 'فك ربط الجهاز', en: 'Device unbound' },
  bio_reset: { ar: 'إعادة تسجيل البصمة', en: 'Fingerprint reset' },
  self_chance_granted: { ar: 'منح فرصة تفعيل ذاتي', en: 'Self-activation granted' },
  stop_requested: { ar: 'طلب إيقاف الربط', en: 'Stop requested' },
  stop_approved: { ar: 'تعميد إيقاف الربط', en: 'Stop approved' },
  stop_rejected: { ar: 'رفض طلب الإيقاف', en: 'Stop rejected' },
  stop_cancelled: { ar: 'إلغاء طلب الإيقاف', en: 'Stop request cancelled' },
  m_check_in: { ar: 'تسجيل حضور (جوال)', en: 'Check-in (phone)' },
  m_check_out: { ar: 'تسجيل انصراف (جوال)', en: 'Check-out (phone)' },
  m_request: { ar: 'طلب من الجوال', en: 'Request from phone' },
  m_circular: { ar: 'تعميم من الجوال', en: 'Circular from phone' },
  broadcaster_added: { ar: 'منح صلاحية تعميم', en: 'Circular right granted' },
  broadcaster_removed: { ar: 'سحب صلاحية تعميم', en: 'Circular right removed' },
  stop_lifted: { ar: 'رفع الإيقاف', en: 'Stop lifted' },
}

/** Reasons that the server gives by a code; people write the others. */
const REASONS: Record<string, Bilingual> = {
  reauth_required: { ar: 'لم يُعد كلمة المرور', en: 'password not re-entered' },
  device_active: { ar: 'جهاز مفعّل', en: 'device already active' },
  self_quota_used: { ar: 'استُخدم التفعيل الذاتي', en: 'self activation used' },
  too_many: { ar: 'طلبات كثيرة', en: 'too many requests' },
  wrong_code: { ar: 'كود خاطئ', en: 'wrong code' },
  binding_stopped: { ar: 'الربط موقوف', en: 'binding stopped' },
  employee_inactive: { ar: 'موظف غير نشط', en: 'inactive employee' },
  employee_code_missing: { ar: 'لا رقم وظيفي', en: 'no employee number' },
}

const AUTOMATIC = {
  left: { ar: 'تلقائي: خرج من نطاق العمل', en: 'by itself: left the zone' },
  forgotten: { ar: 'تلقائي: لم يسجّل انصرافه', en: 'by itself: forgot to check out' },
}

/** To whom a circular goes; any other is the name of a department. */
const TARGETS: Record<string, Bilingual> = {
  all: { ar: 'كل الشركة', en: 'the whole company' },
  dept: { ar: 'قسمه', en: 'own department' },
}

/** What an entry tells beside its event. */
export function deviceEventDetails({ details }: Pick<DeviceAuditLog, 'details'>, lang: Lang): string {
  const { req_type, target, scope, type, was, reason, requested_by, note } = details
  const { self_approved, via, label, attempts, code_created_by, auto } = details
  const pick = (ar: string, en: string) => (lang === 'ar' ? ar : en)
  return [
    auto && AUTOMATIC[auto][lang],
    req_type && typeLabel(key => translate(lang, key), req_type),
    target && `${pick('إلى', 'to')}: ${TARGETS[target]?.[lang] ?? target}`,
    scope && (scope === 'all' ? pick('نطاق: الشركة', 'scope: company') : pick('نطاق: القسم', 'scope: department')),
    type && STOP_REASONS[type][lang],
    was && STOP_REASONS[was][lang],
    reason && (REASONS[reason]?.[lang] ?? reason),
    requested_by && `${pick('الطالب', 'by')}: ${requested_by}`,
    note && `${pick('ملاحظة', 'note')}: ${note}`,
    self_approved && pick('اعتمده صاحب الطلب (المالك)', 'self-approved (owner)'),
    via && (via === 'hr' ? pick('عبر الموارد البشرية', 'via HR') : pick('تفعيل ذاتي', 'self')),
    label && agentName(label),
    attempts && `${attempts}/5`,
    code_created_by && `${pick('الكود من', 'code by')}: ${code_created_by}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
