import type { PosEvent, PosShift } from '../foundation/backend/schema'
import type { PosReport } from './backOffice/report/registerReport'
import type { PosCheckoutPayload } from './offlineOutbox/posInvoice'
import type { ShiftSummary } from './offlineOutbox/shift'
import type { PosCheckoutResult } from './offlineOutbox/syncOutbox'
import type { AwaitedReturn } from './returns/useAwaitedReturns'

declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'pos_label_jobs.items': { code: string; name: string; barcode: string; qty: number }[]
    /** Null for the shift of another company. */
    pos_shift_summary: ShiftSummary | null
    pos_complete_return: JsonColumns['complete_sales_return']
    pos_awaited_returns: AwaitedReturn[]
    pos_report: PosReport
    pos_till_days: { shifts: PosShift[]; events: PosEvent[] }
    /** A refused sale, with the manager's reason to give it up. */
    'pos_write_off.p': PosCheckoutPayload & { review: string }
    /** The sale, where it is in the books after all. */
    pos_write_off: PosCheckoutResult | null
  }
}
