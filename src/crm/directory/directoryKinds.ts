import type { Customer } from '../../foundation/backend/schema'

/** What the directory keeps of customers and suppliers alike. */
export type DirectoryEntry = Pick<
  Customer,
  'id' | 'name' | 'code' | 'phone' | 'email' | 'tax_number' | 'cr_number' | 'national_address'
> &
  /** Suppliers have none. */
  Partial<Pick<Customer, 'credit_limit'>>

export type DirectoryKind = 'customers' | 'suppliers'

/** What each kind is called, and how its codes begin. */
export const DIRECTORY_KINDS = {
  customers: { title: 'customers_tab', add: 'new_customer', code: 'customer_code', prefix: 'CUST' },
  suppliers: { title: 'suppliers_tab', add: 'new_supplier', code: 'supplier_code', prefix: 'SUP' },
} as const
