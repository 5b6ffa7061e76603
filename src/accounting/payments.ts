import { supabase } from '../foundation/backend/client'
import { untilAnswered } from '../foundation/backend/lostAnswers'
import type { SupplierPayment } from '../foundation/backend/schema'
import { sharedTables } from '../foundation/backend/sharedTables'
import { isOutage, tellFailure } from '../foundation/forms/saveMessages'
import { showToast } from '../foundation/kit/notices/toasts'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { storedLang } from '../foundation/text/language'
import { num, SAR } from '../foundation/text/numbers'
import { cashBookText } from './cashBook/texts'
import { CASHBOX_PREFIXES } from './cashbookPrefixes'

const { cashbox, supplier_payments } = sharedTables

export interface CustomerPayment {
  /** Sent again with the same id, a payment that was booked without an answer isn't booked twice. */
  id?: string
  amount: number | string
  method: 'cash' | 'bank'
  /** The bank account, where the company has several. */
  terminal?: string
  date: string
  /** What is owed, where this settles all of it at another exchange rate. */
  settles?: number | null
}

export type SupplierPaymentDraft = Pick<SupplierPayment, 'supplier_name' | 'method' | 'date'> &
  Partial<Pick<SupplierPayment, 'id' | 'supplier_id' | 'purchase_id' | 'ref' | 'note'>> & {
    amount: number | string
    /** The bank account, where the company has several. */
    terminal?: string
  }

/** Whose account money is in. Whoever stands in no register has one, too. */
export interface CustomerAccount {
  account: string
  customer: string
}

/** Books money that a customer paid. */
export async function recordCustomerPayment(
  { account, customer }: CustomerAccount,
  { settles = null, ...payment }: CustomerPayment,
): Promise<boolean> {
  const movement = {
    ...payment,
    description: `${CASHBOX_PREFIXES.collection}${customer}`,
    amount: Math.abs(num(payment.amount)),
  }
  const saved = await cashbox.actions.insertRow(movement, async ({ id }) => {
    const sent = {
      p_id: String(id),
      p_customer: customer,
      p_customer_id: account,
      p_amount: movement.amount,
      p_method: payment.method,
      p_date: payment.date,
      p_terminal: payment.terminal ?? null,
      p_settles: settles,
    }
    const { data, error } = await untilAnswered(() => supabase.rpc('record_customer_payment', sent))
    if (error) throw error
    return data
  })
  return saved !== null
}

/**
 * Records a payment to a supplier and takes the money out of the cash book: both, or neither. More than the company owes
 * is refused, unless it is meant as an advance or settles bills at another exchange rate. False when nothing was paid, null
 * when no answer tells.
 */
export async function paySupplier(
  { terminal, ...draft }: SupplierPaymentDraft,
  actorName: string,
  { advance = false, settles = null }: { advance?: boolean; settles?: number | null } = {},
): Promise<boolean | null> {
  const payment = { ...draft, amount: num(draft.amount), created_by: actorName }
  let paid: boolean | null = false
  const saved = await supplier_payments.actions.insertRow(payment, async row => {
    const sent = { p_payment: { ...row, terminal }, p_advance: advance, p_settles: settles }
    const { data, error } = await untilAnswered(() => supabase.rpc('pay_supplier', sent))
    if (error) {
      if (isOutage(error)) paid = null
      throw error
    }
    cashbox.actions.takeRows([data.movement])
    return data.payment
  })
  return saved !== null || paid
}

/** Takes back a payment to a supplier, or by a customer, that was a mistake. */
export async function takeBackPayment(id: string): Promise<boolean> {
  const { data, error } = await untilAnswered(() => supabase.rpc('take_back_payment', { p_id: id }))
  if (error) {
    tellFailure(error)
    return false
  }
  cashbox.actions.takeRows([data.movement])
  if (data.payment) supplier_payments.actions.takeRows([data.payment])
  const amount = SAR(Math.abs(data.movement.amount))
  showToast(fillTemplate(cashBookText(storedLang(), 'taken_back'), { amount }), 'success')
  return true
}
