/** What somebody sold in a month, against what they were to sell. */
export interface SalesTargetFigures {
  /** Empty for sales of nobody, and for the target of the whole company. */
  owner: string
  count: number
  /** Net sales before VAT. */
  actual: number
  target: number
  /** Null without a target. */
  pct: number | null
  commissionPct: number
  commission: number
  targetId: string | null
}

export interface SalesTargetsReport {
  period: string
  rows: SalesTargetFigures[]
  actual: number
  target: number
  pct: number | null
  commission: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    sales_targets_report: SalesTargetsReport
  }
}
