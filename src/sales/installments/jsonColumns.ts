import type { Installment, InstallmentPlan } from '../../foundation/backend/schema'

export type InstallmentStatus = 'paid' | 'overdue' | 'partial' | 'soon' | 'upcoming'

/** A plan with what came of it. */
export interface ListedPlan extends InstallmentPlan {
  /** With the down payment. */
  paid: number
  remaining: number
  /** How many are late. */
  overdue: number
  /** It names no invoice, and the customer owes less than is to be collected: the books know no sale of it. */
  unsold: boolean
}

/** What all plans come to. */
export interface PlanSums {
  /** Of those that are sought, with their down payments. */
  total: number
  active: number
  remaining: number
  overdue: number
}

/** An instalment that is still to be paid. */
export interface DueInstallment extends Installment {
  remaining: number
  status: InstallmentStatus
}

/** An invoice that a plan can spread. */
export interface OwedInvoice {
  id: string
  number: string
  customer_name: string
  /** What is owed of it, in riyals. */
  amount: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'create_installment_plan.p_plan': Record<string, unknown>
    installment_plans_page: { rows: ListedPlan[]; count: number; summary: PlanSums }
    invoices_to_spread: OwedInvoice[]
    installments_page: { rows: DueInstallment[]; count: number }
  }
}
