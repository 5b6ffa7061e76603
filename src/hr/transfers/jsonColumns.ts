import type { BankKey } from './salaryTransfer'

/** What is left to book of a salary transfer: the money that left, then what came back of it. */
export interface SalaryStep {
  /** Of the transfer. */
  id: string
  kind: 'payment' | 'receipt'
  amount: number
  date: string
  /** Of the run, "YYYY-MM". */
  month: string
  bank_key: BankKey
  bank_ref: string
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    salary_steps: SalaryStep[]
  }
}
