import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { Lease, LeaseInstalment, Renter } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { createTableSource } from '../../foundation/backend/tableSource'
import { tellFailure } from '../../foundation/forms/saveMessages'
import type { ListQuestion } from '../../foundation/lists/pages/useRegisterPages'
import type { EnteredLease, ListedUnit } from './jsonColumns'
import type { InstalmentFilter } from './texts'

export const propertyTable = createTableSource('re_properties', {
  orderBy: 'name',
  ascending: true,
  requirePhase: 't:re_properties',
})

/** Write what is read in pages. */
export const unitActions = createTableSource('re_units').actions
export const renterActions = createTableSource('re_tenants').actions

export const unitPages = pagesOf('units_page', (question: ListQuestion) => question)
/** Those that can be let. */
export const activeUnitPages = pagesOf('units_page', (question: ListQuestion) => ({ ...question, p_active: true }))
export const renterPages = pagesOf('renters_page', (question: ListQuestion) => question)
export const leasePages = pagesOf('leases_page', (question: ListQuestion) => question)
export const rentPages = (p_filter: InstalmentFilter) =>
  pagesOf('rent_page', (question: ListQuestion) => ({ ...question, p_filter }))

/** What the figures of the dashboard count. */
export const countedUnits = pagesOf('units_page', ({ list }: { list: 'units' | 'occupied' | 'vacant' }) => ({
  p_active: true,
  p_leased: list === 'units' ? null : list === 'occupied',
}))
export const currentLeases = pagesOf('leases_page', (_: { list: 'current' }) => ({ p_current: true }))
export const countedRent = pagesOf('rent_page', ({ list }: { list: 'month' | 'overdue' | 'collected' }) => ({
  p_filter: list,
}))

export const unitName = ({ property_name, unit_no }: Pick<ListedUnit, 'property_name' | 'unit_no'>): string =>
  `${property_name} · ${unit_no}`
export const renterName = ({ name }: Renter): string => name

/** Lets a unit, with its rent schedule. Null when it wasn't saved, which the user was told. */
export async function createLease(lease: EnteredLease): Promise<Lease | null> {
  const { data, error } = await untilAnswered(() => supabase.rpc('create_lease', { p_lease: lease }))
  if (error) tellFailure(error)
  return data
}

export async function moveLease({ id }: Lease, status: Lease['status']): Promise<void> {
  const { error } = await untilAnswered(() => supabase.rpc('move_lease', { p_id: id, p_status: status }))
  if (error) tellFailure(error)
}

export async function deleteLease({ id }: Lease): Promise<boolean> {
  const { error } = await untilAnswered(() => supabase.rpc('delete_lease', { p_id: id }))
  if (error) tellFailure(error)
  return !error
}

export interface RentPayment {
  /** It stays from one attempt to the next, so that the money counts once. */
  id: string
  amount: number
  method: NonNullable<LeaseInstalment['payment_method']>
}

export async function collectRent(instalment: string, payment: RentPayment): Promise<LeaseInstalment | null> {
  const { data, error } = await untilAnswered(() =>
    supabase.rpc('collect_rent', {
      p_receipt: payment.id,
      p_installment: instalment,
      p_amount: payment.amount,
      p_method: payment.method,
    }),
  )
  if (error) tellFailure(error)
  return data
}
