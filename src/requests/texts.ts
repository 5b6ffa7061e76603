/*
 * Holds the wording of the request screens and turns departments, request types and stages into
 * names to show. Each text is a pair, Arabic first and English second, and placeholders such as
 * {d}, {name}, {v} and {items} have to stand in both halves. The label functions prefer the name
 * that was entered in the language of the reader and fall back step by step: a stage without a
 * label takes the name of its department, and a type without a name takes its code.
 */
import type { Lang } from '../foundation/text/language'
import { moduleTexts } from '../foundation/text/moduleTexts'
import { REQUEST_DEPARTMENTS, type RequestStage } from './workflow'

/** The workflow's own texts: Arabic, English. */
export const requestsText = moduleTexts({
  title: ['الطلبات والمعاملات', 'Requests & Transactions'],
  tab_mine: ['طلباتي', 'My requests'],
  of_departments: ['طلبات الأقسام', 'Departmental requests'],
  empty: ['لا توجد طلبات', 'No requests'],
  dept_hr: ['الموارد البشرية', 'Human Resources'],
  dept_warehouse: ['المستودعات', 'Warehouse'],
  dept_finance: ['المالية', 'Finance'],
  dept_owner: ['المدير العام', 'General Manager'],
  trk_stage: ['المرحلة', 'Stage'],
  trk_next: ['الإجراء التالي', 'Next'],
  trk_wait: ['بانتظار اعتماد {d}', 'Waiting for {d} approval'],
  trk_submit: ['يُرسل الطلب للاعتماد من مقدّمه', 'Requester must submit it for approval'],
  trk_final: ['تم الاعتماد النهائي', 'Fully approved'],
  trk_closed: ['أُوقف الطلب', 'Request stopped'],
  trk_reason: ['سبب الرفض', 'Rejection reason'],
  request_own: ['لا يمكنك البتّ في طلبك بنفسك', 'You cannot decide on your own request'],
  request_not_open: ['لم يعد الطلب بانتظار هذا الإجراء', 'The request no longer waits for this'],
  request_decided_meanwhile: ['سبقك زميل إلى قرار هذه المرحلة', 'A colleague has already decided on this stage'],
  request_done_meanwhile: ['سبقك زميل وسجّل خلاف ذلك', 'A colleague has already recorded otherwise'],
  payout_title: ['صرف السلفة', 'Pay the advance'],
  payout_approve: ['اعتماد وصرف', 'Approve and pay'],
  payout_note: ['يُصرف مع الاعتماد إلى {name}: {v}', '{v} is paid to {name} with the approval.'],
  payout_before: ['صُرفت قبل بدء دفاترنا', 'Paid before our books began'],
  payout_recovers: [
    'لا يخرج مبلغ الآن، ويُستردّ من راتب {name}: {v}',
    'No money leaves now, and the pay of {name} recovers {v}.',
  ],
  payout_left: [
    '{name} ترك العمل أو حالته «غير نشط»: لا يُستردّ هذا المبلغ من راتب، ما لم يكن له راتب لم يُصرف بعد.',
    '{name} has left or is inactive: no pay recovers this advance, unless one is still to come.',
  ],
  payout_cash: ['في الصندوق الآن: {v}', 'In the cash box now: {v}'],
  request_reason: ['اكتب سبب الرفض', 'Say why it is rejected'],
  request_type_gone: [
    'نوع الطلب لم يعد متاحاً، وحُفظ الطلب مسودة',
    'This type is no longer offered. The request is kept as a draft',
  ],
  request_title: ['عنوان الطلب مطلوب', 'The request needs a title'],
  advance_employee: [
    'تُستردّ السلفة من الراتب، فلا بد لها من موظف في السجل. قدّمها لأحد موظفيك من: الموارد البشرية ← الطلبات الإدارية',
    'Pay recovers an advance, so it needs an employee of the register. File one for yours under Human Resources → HR requests',
  ],
  request_amount: ['حدّد مبلغ السلفة', 'Enter the advance amount'],
  request_dates: ['حدّد تاريخ بداية ونهاية صحيحين للإجازة', 'Enter a valid leave start and end date'],
  awaits_final: ['بانتظار الاعتماد النهائي', 'Awaiting final approval'],
  tell_final: ['إبلاغ عبر واتساب', 'Tell on WhatsApp'],
  gate_again: ['أدخل رمزك السري عند البوابة من جديد', 'Give your PIN at the gate again'],
  take_back: ['رفض بعد الاعتماد', 'Reject after all'],
  take_back_advance: [
    'يعود مبلغ السلفة إلى الصندوق أو البنك الذي صُرف منه، ولا تُخصم من الراتب.',
    'The advance comes back to the cash box or bank that paid it, and no pay recovers it.',
  ],
  below_zero: [
    'لم يكن في المخزون ما يكفي، وصار الرصيد أقل من الصفر: {items}',
    'There was not enough in stock, which is below zero now: {items}',
  ],
  take_back_material: ['تعود المواد إلى المخزون.', 'The material comes back into stock.'],
  take_back_leave: [
    'لا تُحسب أيام هذه الإجازة بعد ذلك، ويُحسب الغياب المسجل فيها. وما صُرف راتبه منها لا يتغيّر: أضف ما يُسترد جزاءً في ملف الموظف.',
    'The days of this leave count no more, and absences that were recorded on them count. Days that are paid already stay paid: enter what has to come back as a penalty in the employee’s file.',
  ],
  advance_recovered: [
    'استُرد شيء من هذه السلفة من الراتب أو نقداً، فلا تُرفض بعد ذلك',
    'Some of this advance was recovered from pay or in cash, so it stays',
  ],
  request_decided: ['لا ينتظر هذا الطلب اعتماداً نهائياً', 'This request isn’t waiting for a final approval'],
})

/** A department that decides on requests by its name; any other as it is called. */
export function departmentLabel(lang: Lang, department: string): string {
  // Looking the plain string up in the list narrows it to a known department, so that the key
  // built from it below names one of the texts above. A department added to `REQUEST_DEPARTMENTS`
  // therefore needs its own `dept_` text here.
  const deciding = REQUEST_DEPARTMENTS.find(one => one === department)
  // In English 'hr' becomes 'Human Resources'; a name outside the list, say 'Workshop', comes back
  // unchanged in either language.
  return deciding ? requestsText(lang, `dept_${deciding}`) : department
}

/**
 * An empty name counts as missing because of `||`, and the code stands in for it, not the name in
 * the other language. A type {code: 'asset', name_ar: '', name_en: 'Equipment'} thus reads 'asset'
 * in Arabic and 'Equipment' in English. Without a type the result is an empty string, so callers
 * can pass on a lookup that found nothing.
 */
export const requestTypeLabel = (
  lang: Lang,
  type: { code: string; name_ar: string; name_en: string } | undefined,
): string => (lang === 'en' ? type?.name_en : type?.name_ar) || type?.code || ''

/**
 * Stages are often stored with both labels empty, and then the department speaks for them: an
 * 'owner' stage without labels reads 'General Manager' in English. As with types, a label that
 * exists only in the other language isn't used.
 */
export const stageLabel = (stage: Pick<RequestStage, 'department' | 'label_ar' | 'label_en'>, lang: Lang): string =>
  (lang === 'en' ? stage.label_en : stage.label_ar) || departmentLabel(lang, stage.department)
