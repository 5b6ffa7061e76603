import type { ReactNode } from 'react'
import type {
  Branch,
  CompanySettings,
  Customer,
  InventoryItem,
  PosRegister,
  PosSale,
  PosShift,
} from '../../foundation/backend/schema'
import type { completeReturn } from '../../sales/returns/salesReturnSteps'
import type { CashierLimits } from '../backOffice/access/registerGrants'
import type { OutboxState } from '../offlineOutbox/useOutbox'
import type { MatchingRows } from './useMatchingRows'

/** A till whose cashier has an open shift. */
export interface OpenTill {
  tenant: string
  cashier: string
  /** What its shifts call the register. */
  label: string
  /** Null where the company has none. */
  register: PosRegister | null
  branch: Branch | null
  shift: PosShift
  /** Finds out whether somebody else has closed it. */
  checkShift: () => void
  limits: CashierLimits
  /** Those of the shift. */
  sales: MatchingRows<PosSale>
  items: readonly InventoryItem[]
  /** The first of them, while the others are on their way: the server knows whether there is another. */
  early: readonly InventoryItem[]
  /** Reads them again, where they couldn't be read. */
  onRetryItems?: () => void
  customers: readonly Customer[]
  settings: Partial<CompanySettings> | null
  /** Without one the till takes no returns. */
  returnsSlot?: ReturnsSlot
  /** Hears when it is opened and closed. */
  onReturns: (open: boolean) => void
  outbox: OutboxState
}

/** Draws the screen for returns around what completes them, for the shift that pays them. */
export type ReturnsSlot = (complete: typeof completeReturn, shiftId: string) => ReactNode
