import type {
  DepreciationRun,
  ExpenseRow,
  FixedAsset,
  HrRequest,
  InventoryItem,
  NewRow,
  PettyCashClaim,
  PettyCashCustody,
  PurchaseBill,
  PurchaseOrder,
} from '../../../foundation/backend/schema'

/**
 * What the screens of coming modules ask of the workspace; each is built with its module, in a file of this folder.
 * All stop at the first step that fails, and answer whether everything was written.
 */
export interface ComingHandlers {
  addPurchase: (bill: NewRow<'purchases'>) => Promise<boolean>
  /** The freight is spread over the lines by their value. */
  receivePurchaseItems: (lines: PurchaseBill['items'], freight?: number, rate?: number) => Promise<boolean>
  onReceivePO: (order: PurchaseOrder) => Promise<boolean>
  transferStock: (move: {
    item: InventoryItem
    from: string
    to: string
    qty: number
    note?: string
  }) => Promise<boolean>

  approveRequestByDept: (request: HrRequest, remarks: string) => Promise<boolean>
  approveRequestFinal: (request: HrRequest) => Promise<boolean>

  /** The saved expense, or null when nothing was. */
  addExpenseWithCashbox: (expense: NewRow<'expenses'>) => Promise<ExpenseRow | null>
  payExpense: (
    expense: ExpenseRow,
    payment?: { method?: ExpenseRow['method']; date?: string; ref?: string },
  ) => Promise<boolean>
  /** How many assets were posted. */
  postDepreciationRuns: (
    lines: { asset: FixedAsset; amount: number }[],
    period: DepreciationRun['period'],
  ) => Promise<number>
  issuePettyCash: (custody: NewRow<'petty_cash_custodies'>) => Promise<boolean>
  decidePettyCashClaim: (claim: PettyCashClaim, approve: boolean) => Promise<boolean>
  returnPettyCash: (custody: PettyCashCustody, amount: number) => Promise<boolean>
}
