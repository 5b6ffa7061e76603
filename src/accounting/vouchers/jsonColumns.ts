import type { CashboxMovement, CashVoucher } from '../../foundation/backend/schema'

/** What vouchers come to; those that were voided are only counted. */
export interface VoucherSums {
  count: number
  voided: number
  receipts: number
  payments: number
  receipts_month: number
  payments_month: number
}

/** A voucher with the row of the cash book that its last step made. */
interface BookedVoucher {
  voucher: CashVoucher
  movement: CashboxMovement
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'issue_voucher.p_voucher': Record<string, unknown>
    issue_voucher: BookedVoucher
    void_voucher: BookedVoucher
    vouchers_page: {
      rows: Omit<CashVoucher, 'tenant_id'>[]
      count: number
      /** What the vouchers that are sought come to, payments below 0, and the sums of all there are. */
      summary: { amount: number; all: VoucherSums }
    }
  }
}
