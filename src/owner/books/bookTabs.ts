import type { ReactNode } from 'react'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'

export type BookTab = 'invoices' | 'subs' | 'expenses' | 'reports' | 'bank' | 'partners' | 'export' | 'check'

/** The tabs of the books in their order, and what each shows. A tab asks the server for its own rows and sums. */
export const BOOKS_TABS: Record<BookTab, (props: object) => ReactNode> = {
  invoices: lazyScreen(() => import('./invoices/PlatformInvoicesTab'), 'PlatformInvoicesTab'),
  subs: lazyScreen(() => import('./CustomerRevenueTab'), 'CustomerRevenueTab'),
  expenses: lazyScreen(() => import('./expenses/ExpensesTab'), 'ExpensesTab'),
  reports: lazyScreen(() => import('./reports/PlatformReportsTab'), 'PlatformReportsTab'),
  bank: lazyScreen(() => import('./bank/BankStatementsTab'), 'BankStatementsTab'),
  partners: lazyScreen(() => import('./partners/PartnersTab'), 'PartnersTab'),
  export: lazyScreen(() => import('./journal/JournalExportTab'), 'JournalExportTab'),
  check: lazyScreen(() => import('./check/AccountingCheckTab'), 'AccountingCheckTab'),
}
