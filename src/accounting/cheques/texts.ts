import type { Cheque } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import { CANCELLED } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const chequeText = moduleTexts({
  urgent: [
    '{n:شيك واحد يستحق|شيكان يستحقان|# شيكات تستحق|# شيكًا يستحق|# شيك يستحق} خلال 7 أيام أو تجاوز موعده.',
    '{n:# cheque is|# cheques are} due within 7 days or past due.',
  ],
  in_open: ['شيكات واردة معلّقة', 'Received, open'],
  out_open: ['شيكات صادرة معلّقة', 'Issued, open'],
  due_soon: ['تستحق قريبًا', 'Due soon'],
  bounced_ones: ['مرتجعة', 'Bounced'],
  booked: ['سُجّلت الحركة النقدية: ', 'Cash movement booked: '],
  moved: ['تم تحديث حالة الشيك.', 'Cheque status updated.'],
  cancel_is_final: [
    'الشيك الملغى لا يُودَع ولا يُصرف بعد ذلك.',
    'A cancelled cheque is neither deposited nor paid any more.',
  ],
  cheque_moved: ['تغيّرت حالة هذا الشيك في هذه الأثناء', 'This cheque was moved on in the meantime'],
})

addRefusals(chequeText, 'cheque_moved')

export const CHEQUE_DIRECTIONS = {
  in: { ar: 'وارد', en: 'Received' },
  out: { ar: 'صادر', en: 'Issued' },
}

/** Where each can go depends on its direction (`CHEQUE_TRANSITIONS`). */
export const CHEQUE_STATUSES: StatusTable<Cheque['status']> = {
  pending: { ar: 'بالمحفظة / صادر', en: 'Pending', tone: 'info' },
  deposited: { ar: 'مودع بالبنك', en: 'Deposited', tone: 'warn' },
  cleared: { ar: 'محصّل / مدفوع', en: 'Cleared', tone: 'good' },
  bounced: { ar: 'مرتجع', en: 'Bounced', tone: 'risk' },
  cancelled: CANCELLED,
}

export const CHEQUE_URGENCIES = {
  overdue: { ar: 'تجاوز الاستحقاق', en: 'Past due' },
  due: { ar: 'يستحق اليوم', en: 'Due today' },
  soon: { ar: 'خلال 7 أيام', en: 'Within 7 days' },
}

export const CHEQUE_ERRORS = {
  direction: { ar: 'اختر النوع', en: 'Choose the type' },
  cheque_no: { ar: 'أدخل رقم الشيك', en: 'Enter the cheque number' },
  party: { ar: 'أدخل اسم الطرف', en: 'Enter the party' },
  amount: { ar: 'المبلغ يجب أن يكون أكبر من صفر', en: 'Amount must be above zero' },
  due: { ar: 'تاريخ الاستحقاق غير صحيح', en: 'Invalid due date' },
  due_before_issue: { ar: 'الاستحقاق قبل تاريخ الإصدار', en: 'Due date is before the issue date' },
  duplicate: { ar: 'شيك مسجّل مسبقًا بنفس الرقم والبنك', en: 'This cheque number is already recorded for the bank' },
}
