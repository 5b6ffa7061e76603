/*
 * Wording and status labels for the unlock requests. The keys `approved`, `rejected` and `revoked`
 * are also the statuses that a decision stores, and the card looks up its success message by them,
 * so renaming one breaks that lookup.
 */
import type { UnlockRequest } from '../../foundation/backend/schema'
import type { StatusTable } from '../../foundation/records/statuses'
import { LOCKED_FINANCE_SQL } from '../../foundation/reference/lockedFinance'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const unlockText = moduleTexts({
  missing: [
    `هذه الميزة تحتاج تنفيذ ملف ${LOCKED_FINANCE_SQL} في Supabase.`,
    `This feature needs ${LOCKED_FINANCE_SQL} run in Supabase.`,
  ],
  none: ['لا توجد طلبات فتح.', 'No unlock requests.'],
  letter: ['نص الخطاب كما عُرض', 'Letter as shown'],
  note: ['ملاحظة', 'Note'],
  note_hint: ['ملاحظة / سبب (إلزامي عند الرفض)', 'Note / reason (required to reject)'],
  approve: ['موافقة وفتح', 'Approve & unlock'],
  reject: ['رفض', 'Reject'],
  revoke: ['سحب الفتح', 'Withdraw access'],
  approved: ['تمت الموافقة وفُتح القسم لهذا العميل', 'Approved — the section is open for this customer'],
  rejected: ['رُفض الطلب', 'Request rejected'],
  revoked: ['سُحب الفتح', 'Access withdrawn'],
})

/**
 * Keyed by the stored status, but worded for what it means to the section: `approved` reads
 * 'Open', `revoked` reads 'Withdrawn'. `tone` goes with the label to the badge.
 */
export const UNLOCK_STATUSES: StatusTable<UnlockRequest['status']> = {
  pending: { ar: 'بانتظار القرار', en: 'Pending', tone: 'warn' },
  approved: { ar: 'مفتوح', en: 'Open', tone: 'good' },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk' },
  revoked: { ar: 'مسحوب', en: 'Withdrawn', tone: 'none' },
}
