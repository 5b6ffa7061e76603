import type { CashPosition } from './financeHomeFigures'

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    cash_position: CashPosition
  }
}
