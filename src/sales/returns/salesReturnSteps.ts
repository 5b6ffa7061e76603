import type { PostgrestSingleResponse } from '@supabase/supabase-js'
import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import { takePosted } from '../../foundation/backend/postedDocument'
import type { InvoiceNote, Procedures, SalesInvoice, SalesReturn } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import type { Find } from '../../foundation/forms/FindInput'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { findTyped } from '../../foundation/forms/typingPause'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { coded, ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { stockRefusal } from '../../inventory/stockOperations'
import type { InvoiceNoteDraft } from '../posting'
import type { ReturnableLine } from './jsonColumns'

const { invoices, invoice_notes } = sharedTables

/** Finds invoices by number, customer or amount, the latest first. */
export const findInvoice: Find = async (text, signal) =>
  (await findTyped(text, signal, () => supabase.rpc('find_invoices', { p_q: text }))).map(
    ({ id, number, customer_name, date, total }) => ({
      value: id,
      label: `${coded(number, shownName(customer_name))} · ${ltr(SAR(total))} · ${ltr(date)}`,
    }),
  )

export async function returnableLines(invoice: string): Promise<ReturnableLine[]> {
  const { data, error } = await supabase.rpc('returnable_lines', { p_invoice: invoice })
  if (error) throw error
  return data
}

/** Stores a request with its number and what it comes to. */
export async function requestReturn(request: Record<string, unknown>): Promise<SalesReturn> {
  const { data, error } = await supabase.rpc('request_sales_return', { p_return: request })
  if (error) throw stockRefusal(error)
  return data
}

/** Requests a return in place of a credit note; false when it wasn't stored, which the user was told. */
export async function returnInstead(invoice: SalesInvoice, note: InvoiceNoteDraft): Promise<false | undefined> {
  const lines = note.items.map(({ id, qty }) => ({ line_id: id, qty }))
  try {
    const { number } = await requestReturn({ id: note.id, invoice_id: invoice.id, reason: note.reason, lines })
    tellSaved(number ?? '')
  } catch (error) {
    tellFailure(error)
    return false
  }
}

export async function decideReturn({ id, status }: SalesReturn, approved: boolean, by: string): Promise<SalesReturn> {
  const { data, error } = await supabase.rpc('decide_sales_return', {
    p_id: id,
    p_approved: approved,
    p_by: by,
    p_seen: status,
  })
  if (error) throw stockRefusal(error)
  return data
}

/** A return that was completed, and the credit note that gave the money back. */
export interface CompletedReturn {
  returned: SalesReturn
  note: InvoiceNote
  /** The cashier whose drawer gives cash back. */
  paidBy?: string
  /** What that drawer lacks of it. */
  lacks: number
}

/** Shows what the server did to complete a return. */
export function takeCompleted(
  answer: PostgrestSingleResponse<Procedures['complete_sales_return']['Returns']>,
): CompletedReturn {
  const { document: note, returned, logged } = takePosted(answer, invoices.actions, invoice_notes.actions)
  invoice_notes.actions.takeRows([note])
  const paidBy = logged && logged.cash_refund > 0 ? logged.cashier_name : undefined
  return { returned, note, paidBy, lacks: logged?.drawer_lacked ?? 0 }
}

/** Issues the credit note of an approved return, once. Fails with the reason when nothing was done. */
export const completeReturn = async ({ id }: SalesReturn, by: string): Promise<CompletedReturn> =>
  takeCompleted(await untilAnswered(() => supabase.rpc('complete_sales_return', { p_id: id, p_by: by })))
