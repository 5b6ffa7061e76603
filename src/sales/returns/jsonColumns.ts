import type { PosReturn, SalesReturn } from '../../foundation/backend/schema'

/** An invoice as it is chosen. */
export interface FoundInvoice {
  id: string
  number: string
  customer_name: string
  date: string
  /** In riyals. */
  total: number
}

/** An invoice line with how much of it can still come back. */
export interface ReturnableLine {
  line_id: string
  item_code: string
  description: string
  max: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    find_invoices: FoundInvoice[]
    returnable_lines: ReturnableLine[]
    'request_sales_return.p_return': Record<string, unknown>
    /** The credit note, as it is posted alone, the return that it completes, and what the drawer of a till pays for it. */
    complete_sales_return: JsonColumns['post_invoice_note'] & { returned: SalesReturn; logged?: PosReturn }
  }
}
