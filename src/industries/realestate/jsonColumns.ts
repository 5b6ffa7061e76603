import type { Figure } from '../../foundation/backend/jsonColumns'
import type { Lease, LeaseInstalment, RentalUnit, Renter } from '../../foundation/backend/schema'

export interface ListedUnit extends RentalUnit {
  property_name: string
  /** Whether somebody rents it today. */
  leased: boolean
}

/** A lease with its instalments that aren't paid in full. */
export interface ListedLease extends Lease {
  open_count: number
  open_amount: number
}

export type InstalmentState = 'upcoming' | 'overdue' | 'partial' | 'partial_overdue' | 'paid'

/** An instalment with what is left of it. */
export interface DueRent extends LeaseInstalment {
  remaining: number
  state: InstalmentState
}

/** A lease as its form sends it; its renter, its end and its rent schedule follow on the server. */
export interface EnteredLease extends Pick<Lease, 'id' | 'unit_id' | 'renter_id' | 'start_date' | 'frequency'> {
  months: Figure
  monthly_rent: Figure
  deposit: Figure | null
  vat_applies: boolean
}

export interface RealEstateFigures {
  /** Neither units nor leases are there yet. */
  empty: boolean
  units: number
  occupied: number
  contractedMonthly: number
  dueMonthAmount: number
  overdueCount: number
  overdueAmount: number
  collectedMonth: number
  expiringCount: number
  /** The first few of the leases that end soon. */
  expiring: Pick<Lease, 'id' | 'unit_label' | 'renter_name' | 'end_date'>[]
  /** The oldest few of the instalments that are late. */
  overdueList: Pick<DueRent, 'id' | 'unit_label' | 'renter_name' | 'due_date' | 'remaining'>[]
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'create_lease.p_lease': EnteredLease
    units_page: { rows: ListedUnit[]; count: number }
    renters_page: { rows: Renter[]; count: number }
    leases_page: { rows: ListedLease[]; count: number }
    rent_page: { rows: DueRent[]; count: number }
    realestate_figures: RealEstateFigures
  }
}
