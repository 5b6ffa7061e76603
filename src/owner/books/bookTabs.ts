import type { ReactNode } from 'react'

export type BookTab = 'invoices' | 'subs' | 'expenses' | 'reports' | 'bank' | 'partners' | 'export' | 'check'

/** The tabs of the books in their order, and what each shows. A tab asks the server for its own rows and sums. */
export const BOOKS_TABS: Record<BookTab, ((props: object) => ReactNode) | undefined> = {
  invoices: undefined,
  subs: undefined,
  expenses: undefined,
  reports: undefined,
  bank: undefined,
  partners: undefined,
  export: undefined,
  check: undefined,
}
