/*
 * Holds the Arabic and English wording for holding-link requests, and the label and tone for each
 * status a link can have. Every text is a pair with Arabic first and English second, and the
 * position alone says which language it is, so a swapped pair would show the wrong one. The status
 * table is keyed by the status values of HoldingLink and names its languages instead, as ar and
 * en.
 */
import type { HoldingLink } from '../../foundation/backend/schema'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Each of the four actions has two texts: fwd, rej, sus and rev label the action, and the same key
 * with _done reports it as finished. wrong_holding and unknown_holding are separate cases: in the
 * first a register is recorded and differs from the one in the request, in the second there is
 * none to compare with, so the text says where to record it. wrong_subsidiary is about the company
 * chosen for the request, not about the holding.
 */
export const holdingText = moduleTexts({
  missing: [
    'هذه الميزة تحتاج تنفيذ ملف قاعدة البيانات 66 (الربط بالقابضة).',
    'This feature needs database file 66 (holding link) run first.',
  ],
  none: ['لا توجد طلبات ربط.', 'No link requests.'],
  wrong_holding: [
    'السجل التجاري للقابضة في الطلب لا يطابق السجل المسجّل لها',
    'The holding’s register in this request isn’t the one recorded for that company',
  ],
  unknown_holding: [
    'لم يُسجَّل بعد سجل تجاري للقابضة يُقارَن به الطلب. سجّله في «بوابة ZATCA»: الشركة، ثم «تسجيل الحالة يدوياً».',
    'No register is recorded for the holding yet, with which to compare this request. Record it in “ZATCA Gateway”: the company, then “Record the status by hand”.',
  ],
  pick: ['الشركة التابعة (المقترح يطابق سجلها التجاري)', 'The subsidiary’s company (suggested by its register)'],
  wrong_subsidiary: [
    'السجل التجاري للشركة المختارة يختلف عن السجل في الطلب',
    'The chosen company’s register isn’t the one in this request',
  ],
  verified: ['تحققت من هوية طالب الربط خارج النظام', "I verified the requester's identity outside the system"],
  note: ['ملاحظة', 'Note'],
  note_hint: ['ملاحظة (اختياري)', 'Note (optional)'],
  reason: ['السبب', 'Reason'],
  fwd: ['تحويل للشركة التابعة', 'Forward'],
  rej: ['رفض (اكتب السبب)', 'Reject (write reason)'],
  sus: ['إيقاف', 'Suspend'],
  rev: ['إلغاء', 'Revoke'],
  fwd_done: ['أُحيل الطلب إلى الشركة التابعة', 'Forwarded to the subsidiary'],
  rej_done: ['رُفض الطلب', 'Rejected'],
  sus_done: ['أُوقف الربط', 'Suspended'],
  rev_done: ['أُلغي الربط', 'Revoked'],
})

/** How the operator sees a link. */
export const HOLDING_STATUSES: StatusTable<HoldingLink['status']> = {
  requested: { ar: 'بانتظار التحقق', en: 'Needs verification', tone: 'warn' },
  forwarded: { ar: 'بانتظار الشريك الرئيسي', en: 'With main partner', tone: 'info' },
  active: { ar: 'مفعّل', en: 'Active', tone: 'good' },
  suspended: { ar: 'موقوف', en: 'Suspended', tone: 'warn' },
  revoked: { ar: 'ملغى', en: 'Revoked', tone: 'none' },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk' },
}
