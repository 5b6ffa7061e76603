/*
 * Holds the Arabic and English wording that belongs to quotes, including two messages for refused
 * changes.
 */
import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const quotationText = moduleTexts({
  nothing_offered: ['اكتب بيان بند واحد على الأقل', 'Describe at least one line'],
  quote: ['العرض', 'Quote'],
  exception: ['سبب الاستثناء', 'Reason for the exception'],
  status: ['الحالة', 'Status'],
  search: ['الرقم أو العميل', 'Number or customer'],
  none_found: ['لا توجد نتائج', 'Nothing found'],
  accepted: [
    'قُبل {name}. اكتب الآن أمر البيع أو الفاتورة.',
    '{name} is accepted. Now write its sales order or its invoice.',
  ],
  quote_moved_on: ['تغيّرت حالة العرض {value}', 'The status of {value} has changed'],
  customer_gone: ['لم يعد هذا العميل في السجل', 'This customer is no longer in the register'],
})
// Runs when the module is loaded, so these two refusals get their wording only once something has
// imported it. The keys must match entries above.
addRefusals(quotationText, 'quote_moved_on', 'customer_gone')
