/*
 * Holds the wording of the request screens in Arabic and English, and the tables that give kinds
 * and statuses their names. Components ask `queueText` with the language and a key, and look up
 * kinds and statuses by the value stored in the row. Two of the texts are also registered as
 * refusals when the module loads, so importing it has that effect too.
 */
import type { ServiceRequest } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Bilingual } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Shared by the two messages on a missing table and missing columns, so that both name the same
 * file.
 */
const SQL_FILE = '20261015800000_service_requests_and_support_contacts.sql'

/**
 * Each pair is Arabic first, then English. Some keys are put together or reused elsewhere, so
 * renaming one needs care: the `filter_` keys follow the keys of `FILTERS`, and `owner_note` and
 * `customer_note` are also field names of the request.
 */
export const queueText = moduleTexts({
  older: ['طلبات أقدم', 'Older requests'],
  request_changed: [
    'تغيّرت حالة الطلب في هذه الأثناء؛ راجعه مرة أخرى',
    'This request was decided meanwhile. Look at it again',
  ],
  rejection_needs_reason: ['اكتب سبب الرفض', 'Write the rejection reason'],

  title: ['طلبات العملاء', 'Customer requests'],
  missing: [
    `استقبال الطلبات يحتاج تنفيذ ملف ${SQL_FILE} في Supabase.`,
    `Receiving requests needs ${SQL_FILE} to be run in Supabase.`,
  ],
  none: ['لا توجد طلبات.', 'No requests.'],
  new_count: ['جديد', 'new'],
  filter: ['عرض الطلبات', 'Requests shown'],
  filter_open: ['المفتوحة', 'Open'],
  filter_new: ['جديدة', 'New'],
  filter_done: ['منفّذة', 'Done'],
  filter_all: ['الكل', 'All'],
  priority: ['الأولوية', 'Priority'],
  needed_by: ['مطلوب قبل', 'Needed by'],
  contact: ['طريقة التواصل', 'Contact'],
  sector: ['المجال', 'Business'],
  goal: ['الهدف', 'Goal'],
  how: ['كيف تعمل', 'How it works'],
  serves: ['ماذا تخدم', 'Serves'],
  audience: ['المستخدمون', 'Users'],
  example: ['مثال/نظام حالي', 'Example'],
  owner_note: ['ملاحظة داخلية (لا يراها العميل)', 'Internal note (hidden)'],
  customer_note: ['رسالة تظهر للعميل', 'Message shown to customer'],
  save: ['حفظ القرار', 'Save decision'],
  saved: ['حُفظ القرار وظهرت الحالة للعميل', 'Saved; the customer sees the status'],
  reply: ['رد عبر واتساب', 'Reply on WhatsApp'],
  about: ['بخصوص طلبك', 'About your request'],
  overtaken: ['أُجيب عن هذا الطلب في هذه الأثناء', 'Somebody answered this request meanwhile'],
  go_on: ['متابعة بإجابتي', 'Go on with my answer'],

  support_title: ['قنوات الدعم المعروضة للعملاء', 'Support channels shown to customers'],
  support_note: [
    'رقم واتساب والاستفسارات، والبريد. اتركهما فارغين ليبقى الرقم الحالي ولا يُعرض بريد.',
    'WhatsApp / enquiries number and email. Leave empty to keep the current number and show no email.',
  ],
  support_phone: ['رقم واتساب والاستفسارات', 'WhatsApp / enquiries number'],
  support_email: ['بريد الدعم', 'Support email'],
  support_saved: ['حُفظت قنوات الدعم وتظهر للعملاء الآن', 'Support channels saved and visible to customers now'],
  support_missing: [`نفّذ ملف ${SQL_FILE} في Supabase أولاً.`, `Run ${SQL_FILE} in Supabase first.`],
})
// Passes on the two keys that stand for refusals to the module that words failed saves.
// `request_changed` has a second use: the answer form shows it itself when an update matched no
// row.
addRefusals(queueText, 'request_changed', 'rejection_needs_reason')

/** What companies ask for, as the operator calls it. */
export const REQUEST_KINDS: Record<ServiceRequest['kind'], Required<Bilingual>> = {
  new_service: { ar: 'خدمة جديدة', en: 'New service' },
  change: { ar: 'تعديل خدمة', en: 'Change' },
  new_department: { ar: 'إدارة جديدة', en: 'New department' },
  integration: { ar: 'ربط خارجي', en: 'Integration' },
  other: { ar: 'أخرى', en: 'Other' },
}

/**
 * Serves as badge, as the choices of the answer form and as the text of its notice. Look-ups by
 * status have no fallback, so each status that a row can hold needs an entry. The wording may
 * differ from the key: `accepted` reads "In progress".
 */
export const REQUEST_STATUSES: StatusTable<ServiceRequest['status']> = {
  new: { ar: 'جديد', en: 'New', tone: 'info' },
  reviewing: { ar: 'قيد الدراسة', en: 'Reviewing', tone: 'warn' },
  quoted: { ar: 'أُرسل العرض', en: 'Quoted', tone: 'info' },
  accepted: { ar: 'قيد التنفيذ', en: 'In progress', tone: 'info' },
  done: { ar: 'منفّذ', en: 'Done', tone: 'good' },
  declined: { ar: 'مرفوض', en: 'Declined', tone: 'none' },
}
