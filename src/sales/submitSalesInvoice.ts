import type { ContextType } from 'react'
import type { NewRow, SalesInvoice } from '../foundation/backend/schema'
import { costCentreCache, tenantContext } from '../foundation/backend/tenantContext'
import { showToast } from '../foundation/kit/notices/toasts'
import { dueDateOf } from '../foundation/tax/dueDate'
import type { FxContext } from '../foundation/tax/FxContext'
import { fxForSaving } from '../foundation/tax/fxForSaving'
import { invoiceTotals } from '../foundation/tax/invoiceMaths'
import { buyerDataIssues, issueMessage } from '../foundation/tax/taxDataIssues'
import type { Lang } from '../foundation/text/language'
import { num } from '../foundation/text/numbers'
import { filledLines } from '../inventory/documentLines/draftLines'
import { lineText } from '../inventory/documentLines/texts'
import { type InvoiceDraft, saidOfBuyer } from './invoiceForm/draft'

interface Submission {
  lang: Lang
  /** What the form began with. */
  initial: SalesInvoice | null
  asksSalesperson: boolean
  fx: Pick<ContextType<typeof FxContext>, 'enabled' | 'saveRate'>
  /** False when the invoice wasn't stored. */
  onSave: (invoice: NewRow<'invoices'>) => unknown
}

/** A number for companies whose server gives none; it repeats after a quarter of an hour, and the server sees to that. */
const clockNumber = () => `INV-${String(Date.now()).slice(-6)}`

function refuse(message: string): false {
  showToast(message)
  return false
}

/**
 * Checks a written invoice and hands it on to be stored; false when it wasn't. What stands in the way is told by one
 * message.
 */
export async function submitSalesInvoice(draft: InvoiceDraft, submission: Submission): Promise<unknown> {
  const { lang, initial, asksSalesperson, fx, onSave } = submission
  if (!draft.customer_name.trim()) return false

  const [issue] = buyerDataIssues(draft)
  if (issue) return refuse(issueMessage(issue, lang))

  const items = filledLines(draft.items)
  if (!items) return refuse(lineText(lang, 'no_line'))

  const totals = invoiceTotals(items, draft.discount_type, draft.discount_value)
  const currency = fxForSaving(fx, draft, totals, lang)
  if (!currency) return false

  const centre = draft.cost_center_id ?? costCentreCache.get().own
  const salesperson = asksSalesperson ? draft.salesperson.trim() : ''
  return onSave({
    ...currency,
    id: draft.id,
    number: initial?.number ?? (tenantContext.get().numbering === true ? null : clockNumber()),
    ...(draft.customer_id && { customer_id: draft.customer_id }),
    customer_name: draft.customer_name,
    ...saidOfBuyer(draft),
    ...(centre && { cost_center_id: centre }),
    ...(salesperson && { salesperson }),
    date: draft.date,
    items,
    discount_type: draft.discount_type,
    discount_value: num(draft.discount_value),
    subtotal: totals.subtotal,
    discount_total: totals.invoiceDiscount,
    vat_total: totals.vat,
    total: totals.total,
    payment_method: draft.payment_method,
    payment_ref: draft.payment_ref,
    due_date: draft.payment_method === 'credit' ? dueDateOf(draft) : null,
    status: initial?.status ?? 'active',
  })
}
