import type { InvoiceLine } from '../../foundation/tax/invoiceMaths'

/** What came of billing the due cycles of a template. */
interface Issued {
  issued: number
  failed: number
  /** Why the first that failed did. */
  reason?: string
  /** Lots and serial numbers that somebody should look at. */
  problems: string[]
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'recurring_invoices.items': InvoiceLine[]
    'recurring_events.detail': Record<string, unknown>
    'recurring_digests.summary': { upcoming: number; open_ended: number; needs_review: number }
    recurring_issue_now: Issued
    recurring_cron_status: {
      installed: boolean
      jobs: { active: boolean; schedule: string }[]
      last_run: string | null
    }
  }
}
