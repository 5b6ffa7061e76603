import type { SalesReturn } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const salesReturnText = moduleTexts({
  awaiting: ['بانتظار الموافقة', 'Awaiting approval'],
  approved_ones: ['معتمد للتنفيذ', 'Approved'],
  returned_value: ['قيمة المرتجع المنفّذ', 'Returned value'],
  issued: ['صدر الإشعار الدائن {number}.', 'Credit note {number} issued.'],
  drawer_pays: [
    'صدر الإشعار الدائن {number}. يُرد النقد من درج {cashier}.',
    'Credit note {number} issued. The cash comes from the drawer of {cashier}.',
  ],
  store_pays: [
    'صدر الإشعار الدائن {number}. هذا طلب من المتجر الإلكتروني، وشاشته هناك تبيّن ما يجب رده للعميل، إن وُجد.',
    'Credit note {number} issued. This was an online order: its page in the online store shows what has to go back to the customer, if anything.',
  ],
  drawer_short: [
    'صدر الإشعار الدائن {number}. درج {cashier} ينقصه {lacks} لرد النقد: ضعها فيه أولًا.',
    'Credit note {number} issued. The drawer of {cashier} lacks {lacks} of the cash: put it in first.',
  ],
  not_issued: ['تعذّر إصدار الإشعار الدائن.', 'Could not issue the credit note.'],
  no_drawer_open: [
    'يُدفع المرتجع من درج نقطة بيعه {value}، ولا وردية مفتوحة عليها. افتح وردية أولًا.',
    'Its register {value} pays this return, and has no open shift. Open one first.',
  ],
})
addRefusals(salesReturnText, 'no_drawer_open')

export const RETURN_STATUS_TEXT: StatusTable<SalesReturn['status']> = {
  requested: { ar: 'مطلوب', en: 'Requested', tone: 'warn', next: ['approved', 'rejected'] },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'info', next: ['completed', 'rejected'] },
  completed: { ar: 'منفّذ', en: 'Completed', tone: 'good', next: [] },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'none', next: [] },
}
