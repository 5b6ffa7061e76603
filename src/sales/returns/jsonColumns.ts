import type { SalesReturn } from '../../foundation/backend/schema'

/** An invoice line with how much of it can still come back. */
export interface ReturnableLine {
  line_id: string
  item_code: string
  description: string
  max: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    find_invoices: { id: string; number: string; customer_name: string }[]
    returnable_lines: ReturnableLine[]
    'request_sales_return.p_return': Record<string, unknown>
    /** The credit note, as it is posted alone, and the return that it completes. */
    complete_sales_return: JsonColumns['post_invoice_note'] & { returned: SalesReturn }
  }
}
