import type { CashboxMovement, Cheque } from '../../foundation/backend/schema'

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    /** With its money, once that has moved. */
    move_cheque: { cheque: Cheque; movement: CashboxMovement | null }
  }
}
