import { moduleTexts } from '../../foundation/text/moduleTexts'

export const salesReturnText = moduleTexts({
  awaiting: ['بانتظار الموافقة', 'Awaiting approval'],
  approved_ones: ['معتمد للتنفيذ', 'Approved'],
  returned_value: ['قيمة المرتجع المنفّذ', 'Returned value'],
  requested: ['مطلوب', 'Requested'],
  approved: ['معتمد', 'Approved'],
  completed: ['منفّذ', 'Completed'],
  rejected: ['مرفوض', 'Rejected'],
  issued: ['صدر الإشعار الدائن {number}.', 'Credit note {number} issued.'],
  not_issued: ['تعذّر إصدار الإشعار الدائن.', 'Could not issue the credit note.'],
})
