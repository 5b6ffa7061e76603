/*
 * Holds the words of the request screens as pairs, Arabic first and English second, which
 * moduleTexts turns into functions of a language and a key. Other modules, such as payloadRows and
 * oversightColumns, take their key types from these functions, so renaming a key here breaks their
 * build rather than their screens. Braces mark a slot: {number} takes a value, while {n:…} picks a
 * wording by count, with # for the number, as in info_banner with five Arabic forms and two
 * English ones. The two tables are separate and share some keys, such as requester, so a key
 * belongs to its own function.
 */
import type { Lang } from '../foundation/text/language'
import { moduleTexts } from '../foundation/text/moduleTexts'
import { requestsText } from './texts'

/** What the lists of requests, their form and the opened request say. */
export const requestScreenText = moduleTexts({
  sub: ['قدّم طلباً وتابع اعتماده وتنفيذه', 'File a request, follow its approvals and see it carried out'],
  new_request: ['طلب جديد', 'New request'],
  search_ph: ['بحث بالرقم أو العنوان أو مقدّم الطلب…', 'Search number, title or requester…'],
  empty_approvals: ['لا توجد طلبات بانتظار اعتمادك', 'Nothing is waiting for your approval'],
  none_found: ['لا توجد طلبات مطابقة', 'No matching requests'],
  not_ready: [
    'وحدة الطلبات غير مفعّلة بعد في قاعدة البيانات. نفّذ ملف الترحيل ثم أعد التحميل.',
    'The Requests module is not enabled in the database yet. Run the migration file, then reload.',
  ],
  info_banner: [
    'لديك {n:طلب واحد ينتظر|طلبان ينتظران|# طلبات تنتظر|# طلبًا ينتظر|# طلب ينتظر} منك استكمال معلومة — افتح الطلب وردّ عليه.',
    'You have {n:# request|# requests} waiting for information from you — open and reply.',
  ],
  all: ['الكل', 'All'],
  number: ['الرقم', 'Number'],
  type: ['نوع الطلب', 'Request type'],
  req_title: ['العنوان', 'Title'],
  requester: ['مقدّم الطلب', 'Requester'],
  status: ['الحالة', 'Status'],
  date: ['التاريخ', 'Date'],
  stage: ['المرحلة', 'Stage'],
  at_desk: ['عند', 'With'],
  since: ['منذ', 'Since'],
  overdue: ['متأخر', 'Overdue'],
  overdue_by: ['تأخر بـ {h:ساعة واحدة|ساعتين|# ساعات|# ساعة}', 'Overdue by {h} h'],

  details: ['التفاصيل', 'Details'],
  amount: ['المبلغ (اختياري)', 'Amount (optional)'],
  amount_sar: ['المبلغ', 'Amount'],
  save_draft: ['حفظ كمسودة', 'Save as draft'],
  submit: ['إرسال للاعتماد', 'Submit for approval'],
  maint_kind: ['نوع الصيانة', 'Maintenance type'],
  maint_asset: ['الأصل أو الموقع (اختياري)', 'Asset or location (optional)'],
  maint_place: ['الأصل أو الموقع', 'Asset or location'],
  leave_from: ['من تاريخ', 'From'],
  leave_to: ['إلى تاريخ', 'To'],
  leave_days: ['عدد الأيام', 'Days'],
  need_leave_dates: ['حدّد تاريخ بداية ونهاية صحيحين للإجازة', 'Enter a valid leave start and end date'],
  need_advance_amount: ['حدّد مبلغ السلفة', 'Enter the advance amount'],
  need_amount: ['أدخل مبلغاً لا يقل عن صفر', 'Enter an amount that isn’t below 0'],
  created: ['تم إنشاء الطلب', 'Request created'],
  no_types: [
    'لا توجد أنواع طلبات مفعّلة. يضيفها المدير من «إعداد المسارات».',
    'There are no active request types yet. An administrator adds them under “Flow settings”.',
  ],

  approve: ['اعتماد', 'Approve'],
  passed_on: ['اعتُمدت مرحلتك من {number}، وهو الآن عند: {desk}', '{number} passed this stage and is now with: {desk}'],
  reject: ['رفض', 'Reject'],
  reject_reason: ['سبب الرفض (إلزامي)', 'Reason for rejection (required)'],
  remarks: ['ملاحظات', 'Remarks'],
  cancel_request: ['إلغاء الطلب', 'Cancel request'],
  never_paid: [
    'ألم تُصرف هذه السلفة؟ يعود مبلغها إلى الصندوق، ولا تُخصم من الراتب.',
    'Was this advance never paid out? Its amount returns to the cash box, and nothing is deducted from pay.',
  ],
  cancel_sure: ['إلغاء هذا الطلب نهائياً؟', 'Cancel this request for good?'],
  open: ['فتح', 'Open'],
  print: ['طباعة مع الباركود', 'Print with barcode'],
  workflow: ['مسار الطلب', 'Request workflow'],
  workflow_note: [
    'يظهر هذا المخطط لمقدّم الطلب وقسمه والأقسام المخوّلة في مساره فقط',
    'This diagram is visible only to the requester, their department and the departments authorised in its flow',
  ],
  approvals: ['سجل الاعتمادات الموثّقة', 'Documented approvals'],
  no_approvals: ['لا اعتمادات بعد', 'No approvals yet'],
  verify_code: ['رمز التحقق', 'Verification code'],
  pending: ['بانتظار', 'Pending'],
  self_approval: ['لا يمكنك اعتماد طلبك بنفسك', 'You cannot approve your own request'],
  legacy: ['مُرحَّل من النظام القديم', 'Migrated from the old system'],
  timeline: ['الزمن عند كل مرحلة', 'Time at each stage'],
  tl_hours: ['ساعة', 'h'],
  tl_sla: ['المهلة', 'SLA'],
  stage_late: ['متأخر', 'Late'],
  stage_ok: ['في المهلة', 'Within SLA'],
  not_found: ['هذا الطلب غير متاح لك أو لم يعد موجوداً', 'This request isn’t open to you, or no longer there'],

  fulfil_empty: ['لا توجد طلبات معتمدة بانتظار تنفيذك', 'No approved requests waiting for your department'],
  fulfil_hint: [
    'طلبات اعتُمدت نهائيًا وتخصّ قسمك؛ سجّل تنفيذها (لا يُعدَّل التسجيل بعد حفظه).',
    'Fully approved requests that concern your department; record their fulfilment (a record cannot be edited once saved).',
  ],
  fulfil_money: [
    'التسجيل لا يحرّك مالًا: ما صُرف نقدًا يُدخل في العهد النقدية أو المصروفات.',
    'A record moves no money: enter what was paid out in petty cash or among the expenses.',
  ],
  fulfil_advance: [
    'السلف صُرفت وقُيّدت مع اعتمادها النهائي، فلا تُدخل صرفها مرة أخرى.',
    'Advances were paid and booked with their final approval: don’t enter them again.',
  ],
  fulfilment: ['التنفيذ', 'Fulfilment'],
  fulfil_done: ['تم التنفيذ', 'Fulfilled'],
  fulfil_na: ['لا يلزم تنفيذ', 'Not applicable'],
})

/** What follows for pay when an approved request doesn't apply after all; most types have nothing to do with it. */
export function dropQuestion(lang: Lang, typeCode: string): string | undefined {
  // The two questions come from different tables: the one for leave from requestsText, the one for
  // an advance from the screen texts above. In English "advance" gives the question that begins
  // "Was this advance never paid out?", while a code such as "chairs" gives undefined, which a
  // caller has to take as having nothing to ask about pay. The match is on the exact code, so a
  // type with a code of its own gets no question, even if it is a kind of leave.
  if (typeCode === 'leave') return requestsText(lang, 'take_back_leave')
  return typeCode === 'advance' ? requestScreenText(lang, 'never_paid') : undefined
}

/** What the questions about a request and the reasons of its delay say. */
export const requestNotesText = moduleTexts({
  title: ['المتابعة والملاحظات', 'Follow-up & notes'],
  none: ['لا توجد ملاحظات بعد', 'No notes yet'],
  off: [
    'ميزة طلب المعلومات وأسباب التأخير تتفعّل بعد تنفيذ ملف request_notes في قاعدة البيانات.',
    'Info requests and delay reasons become available after running the request_notes migration.',
  ],
  info_request: ['طلب استكمال معلومة', 'Information requested'],
  info_reply: ['ردّ مقدّم الطلب', 'Requester reply'],
  delay_reason: ['سبب التأخير', 'Delay reason'],
  comment: ['ملاحظة', 'Note'],
  approver: ['جهة الاعتماد', 'Approving party'],
  requester: ['مقدّم الطلب', 'Requester'],
  other: ['جهة أخرى', 'Other'],
  ask_info: ['طلب معلومة/مستند من مقدّم الطلب', 'Ask the requester for information/document'],
  ask_info_ph: ['ما المطلوب من مقدّم الطلب توفيره؟', 'What does the requester need to provide?'],
  ask_due: ['آخر موعد للرد (اختياري)', 'Reply deadline (optional)'],
  send: ['إرسال', 'Send'],
  reply: ['رد', 'Reply'],
  reply_ph: ['اكتب ردّك أو ما وفّرته', 'Write your reply or what you provided'],
  answered: ['تم الرد', 'Answered'],
  unsent: [
    'الملاحظة التي كتبتها لم تُرسل بعد. أرسلها أو امسحها أولًا.',
    'The note you typed isn’t sent yet. Send it or clear it first.',
  ],
  record_delay: ['تسجيل سبب التأخير', 'Record delay reason'],
  delay_ph: ['ما سبب التأخير في هذه المرحلة؟', 'Why is this stage delayed?'],
  delay_party: ['التأخير من', 'Delay caused by'],
})
