import type { TenantCompany } from '../foundation/backend/schema'

/** What the list shows of a company. */
export type ListedCompany = Pick<
  TenantCompany,
  | 'id'
  | 'tenant_id'
  | 'company_name'
  | 'full_name'
  | 'email'
  | 'phone'
  | 'zatca_vat_number'
  | 'zatca_cr_number'
  | 'zatca_environment'
  | 'zatca_status'
>

/** What the operator took in and spent in a month. */
export interface MonthFlow {
  month: string
  revenue: number
  opex: number
  liabilities: number
  cloud: number
  gateway: number
  /** Counted only where it was asked for. */
  paying_tenants: number
  negative_rows: number
  unknown_rows: number
}

declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    platform_owner_status: {
      can_claim: boolean
      is_primary: boolean
      recovery_enrolled: boolean
      /** An address was approved for the second seat. */
      recovery_configured: boolean
      recovery_user_exists: boolean
    }
    claim_initial_platform_owner: { status: 'already_owner' | 'claimed' }
    enroll_recovery_owner: { status: 'already_enrolled' | 'enrolled' }
    platform_flows: MonthFlow[]
    tenant_companies_page: { rows: ListedCompany[]; count: number }
  }
}
