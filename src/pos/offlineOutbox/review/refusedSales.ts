import { supabase } from '../../../foundation/backend/client'
import type { SaleItem } from '../cart'
import { changeEntry, type OutboxEntry, readOutbox, removeBooked } from '../outbox'
import type { PosInvoiceLine } from '../posInvoice'
import { uploadFor } from '../sendSale'
import { answerTo, type CheckoutAnswer, type CheckoutError, type PosCheckoutResult, refusalOf } from '../syncOutbox'

/** The sales of this device that the server refused. */
export const refusedSales = (tenant: string): OutboxEntry[] =>
  readOutbox(tenant).filter(({ status }) => status === 'attention')

/** What a manager can put right. What was sold, and for how much, stands on the customer's receipt. */
export interface Correction {
  date: string
  /** Item codes, by the id of the line. */
  codes: Record<string, string>
}

/** Refusals that another date ends. */
const OF_DATE = /^(business_date_\w+|period_locked)$/

export const hasWrongDate = ({ last_error }: OutboxEntry): boolean => OF_DATE.test(last_error)

const plainCode = (code: string | null): string => (code ?? '').trim().toLowerCase()

/** The lines whose item was deleted, or has another code by now. */
export function linesWithoutItem({ last_error, payload }: OutboxEntry, items: readonly SaleItem[]): PosInvoiceLine[] {
  if (last_error !== 'unknown_item') return []
  const codes = new Set(items.map(({ code }) => plainCode(code)))
  return payload.invoice.items.filter(line => !codes.has(plainCode(line.item_code)))
}

/** Sends a refused sale again with a manager's reason why it stands: no limit holds it back then. */
export async function bookRefused(
  tenant: string,
  { key, payload }: OutboxEntry,
  { date, codes }: Correction,
  reason: string,
): Promise<CheckoutAnswer> {
  const items = payload.invoice.items.map(line => ({ ...line, item_code: codes[line.id] ?? line.item_code }))
  const invoice = { ...payload.invoice, date, items }
  const answer = await answerTo({ ...payload, business_date: date, invoice, review: reason }, uploadFor(tenant))
  const refusal = answer.error && refusalOf(answer.error)
  if (answer.data) await removeBooked(tenant, key)
  else if (refusal) await changeEntry(tenant, key, entry => ({ ...entry, last_error: refusal }))
  return answer
}

/**
 * Gives a refused sale up: the server keeps it with the reason, and no device can send it any more. Where it was booked
 * after all, it stays in the books and comes back.
 */
export async function writeOff(
  tenant: string,
  { key, payload }: OutboxEntry,
  reason: string,
): Promise<{ data: PosCheckoutResult | null; error: CheckoutError | null }> {
  const { data, error, status } = await supabase.rpc('pos_write_off', { p: { ...payload, review: reason } })
  if (error) {
    return { data: null, error: { message: error.message, details: error.details, code: error.code, status } }
  }
  await changeEntry(tenant, key, () => null)
  return { data, error: null }
}
