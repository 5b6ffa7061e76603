import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What becomes of a return while its customer waits. */
export const returnNewsText = moduleTexts({
  approved: [
    'اعتُمد مرتجع الفاتورة {invoice}. بقي إصدار الإشعار الدائن.',
    'The return of {invoice} is approved. Its credit note comes next.',
  ],
  rejected: ['رُفض مرتجع الفاتورة {invoice}.', 'The return of {invoice} was refused.'],
  completed: ['صدر الإشعار الدائن {note} عن الفاتورة {invoice}.', 'Credit note {note} for {invoice} is issued.'],
  lacks: ['الدرج ينقصه {lacks}: ضعها فيه أولًا.', 'The drawer lacks {lacks}: put it in first.'],
  cash: ['ادفع للعميل {cash} نقدًا.', 'Pay the customer {cash} in cash.'],
  online: [
    'هذا طلب من المتجر الإلكتروني: لا تدفع شيئًا من الدرج، فأي مبلغ يُرد للعميل يأتي من المتجر.',
    'This was an online order: pay nothing from the drawer. Any refund comes from the online store.',
  ],
  card: ['أعد {card} إلى بطاقته.', 'Give {card} back to the card.'],
})
