import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What is said where a step of an order was a mistake, or its buyer refused it. */
export const TAKE_BACK_TEXTS = moduleTexts({
  cancel_delivered: [
    'يصدر إشعار دائن بكامل الفاتورة، وترجع البضاعة إلى المخزون.',
    'A credit note takes back the whole invoice, and the goods return to stock.',
  ],
})
