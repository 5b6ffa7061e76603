/** What one of the checks of the books found. */
export interface CheckFinding {
  check_key: string
  severity: 'error' | 'warn' | 'info'
  /** How many records it is about; 0: all is well. */
  n: number
  /** What is missing or too much. */
  amount: number
}

declare module '../../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    platform_accounting_check: CheckFinding[]
  }
}
