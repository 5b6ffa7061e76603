import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { InstallmentPlan } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { findTyped } from '../../foundation/forms/typingPause'
import { showToast, tellSaved } from '../../foundation/kit/notices/toasts'
import type { FormValues } from '../../foundation/lists/crud/crudSpec'
import type { Sort } from '../../foundation/lists/table/sorting'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { storedLang } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { num, SAR } from '../../foundation/text/numbers'
import type { DueInstallment, OwedInvoice } from './jsonColumns'
import { installmentText } from './texts'

export interface PlanQuestion {
  q: string
  /** "all", or that of the plans that are sought. */
  status: string
  sort?: Sort
}

export const planPages = pagesOf('installment_plans_page', ({ q, status, sort }: PlanQuestion) => ({
  p_q: q || null,
  p_status: status === 'all' ? null : status,
  p_sort: sort?.key ?? null,
  p_dir: sort?.dir ?? 'asc',
}))

/** Which of the unpaid instalments: all, the late ones with the next seven days', or the late ones. */
export type DueFilter = 'open' | 'soon' | 'overdue'

export const duePages = pagesOf('installments_page', (p_filter: DueFilter) => ({ p_filter }))

/** Finds invoices that a plan can spread. */
export const findOwedInvoices = (text: string, signal: AbortSignal): Promise<OwedInvoice[]> =>
  findTyped(text, signal, () => supabase.rpc('invoices_to_spread', { p_q: text }))

/** Makes a plan with its instalments, and books the down payment. Null when nothing was saved, which the user was told. */
export async function createInstallmentPlan(plan: FormValues): Promise<InstallmentPlan | null> {
  const sent = { ...plan, count: Math.floor(num(plan.count)) }
  const { data, error } = await untilAnswered(() => supabase.rpc('create_installment_plan', { p_plan: sent }))
  if (error) tellFailure(error)
  return data
}

export async function cancelPlan({ id }: InstallmentPlan): Promise<void> {
  const { data, error } = await untilAnswered(() => supabase.rpc('cancel_installment_plan', { p_id: id }))
  if (error) tellFailure(error)
  if (data?.number) tellSaved(data.number)
}

export async function deletePlan({ id }: InstallmentPlan): Promise<boolean> {
  const { error } = await untilAnswered(() => supabase.rpc('delete_installment_plan', { p_id: id }))
  if (error) tellFailure(error)
  return !error
}

export interface Collection {
  /** Of the receipt; it stays from one attempt to the next, so that the money is booked once. */
  id: string
  amount: number | string
  method: 'cash' | 'bank'
}

/**
 * Collects what was typed, at most what is left. False when nothing was, which the user was told. `onTakeBack` is offered
 * beside the message, for who took the wrong line.
 */
export async function collectInstallment(
  due: DueInstallment,
  collection: Collection,
  onTakeBack?: (receipt: string) => unknown,
): Promise<boolean> {
  const lang = storedLang()
  const amount = fromHalalas(Math.min(toHalalas(collection.amount), toHalalas(due.remaining)))
  if (amount <= 0) {
    showToast(`⚠️ ${installmentText(lang, 'no_amount')}`)
    return false
  }
  const sent = {
    p_receipt: collection.id,
    p_installment: due.id,
    p_method: collection.method,
    p_remaining: due.remaining,
    p_amount: amount,
  }
  const { error } = await untilAnswered(() => supabase.rpc('collect_installment', sent))
  if (error) tellFailure(error)
  if (!error) {
    const told = { amount: SAR(amount), customer: apart(due.customer_name ?? '') }
    const way = onTakeBack && { label: installmentText(lang, 'take_back'), run: () => onTakeBack(collection.id) }
    showToast(fillTemplate(installmentText(lang, 'collected'), told), 'success', way && [way])
  }
  return !error
}
