import { useEffect, useRef } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Procedures, SupplierPayment } from '../../foundation/backend/schema'
import type { ServerPage } from '../../foundation/backend/serverPages'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { useStore } from '../../foundation/store'
import type { PayableBill } from '../jsonColumns'

type SupplierFigures = 'payables' | 'payable_bills' | 'supplier_balances' | 'supplier_statement'

/** What this page paid to suppliers. Nobody reads the table itself, which grows without end. */
export const usePaidHere = () => useStore(sharedTables.supplier_payments.state, ({ rows }) => rows)

/** Figures about suppliers, worked out again after each payment. */
export function useSupplierFigures<Name extends SupplierFigures>(procedure: Name, args: Procedures[Name]['Args']) {
  const answer = useFigures(procedure, args)
  const { retry } = answer
  const paid = usePaidHere()
  const counted = useRef(paid)
  useEffect(() => {
    if (counted.current === paid) return
    counted.current = paid
    retry()
  }, [paid, retry])
  return answer
}

/** A page of the bills that wait for their payment. */
export async function readOpenBills(
  question: Procedures['payable_bills']['Args'],
  p_limit: number,
  p_offset: number,
): Promise<ServerPage<PayableBill, null>> {
  const { data, error } = await supabase.rpc('payable_bills', { ...question, p_limit, p_offset })
  if (error) throw error
  return { ...data, summary: null }
}

export interface LoggedPayment extends SupplierPayment {
  /** It stands for itself. What came with another document is taken back there. */
  alone: boolean
  takenBack: boolean
}

export async function readLatestPayments(_: unknown, limit: number): Promise<ServerPage<LoggedPayment, null>> {
  const { data, error } = await supabase
    .from('supplier_payments')
    .select()
    .order('date', { ascending: false })
    .order('created_at', { ascending: false })
    .limit(limit)
  if (error) throw error
  const ids = data.flatMap(({ id }) => [id, `${id}/void`])
  const movements = await supabase.from('cashbox').select('id, document_kind, amount').in('id', ids)
  if (movements.error) throw movements.error
  const booked = new Map(movements.data.map(movement => [movement.id, movement]))
  // What an expense took of an advance, or gave back, moved no money.
  const paid = data.filter(({ id, purchase_id }) => purchase_id !== id.replace('/void', ''))
  const rows = paid.map(payment => {
    const movement = booked.get(payment.id)
    const own = movement?.document_kind === 'supplier_payments'
    return {
      ...payment,
      // The money that left, also where it settled more or less at another exchange rate.
      amount: own ? -movement.amount : payment.amount,
      alone: own && payment.amount > 0,
      takenBack: booked.has(`${payment.id}/void`),
    }
  })
  return { rows, count: rows.length, summary: null }
}
