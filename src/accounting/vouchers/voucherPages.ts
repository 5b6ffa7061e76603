import { useMemo, useState } from 'react'
import type { CashVoucher, Procedures } from '../../foundation/backend/schema'
import { pagesOf, readServerPages, useServerPage } from '../../foundation/backend/serverPages'
import { sharedTables } from '../../foundation/backend/sharedTables'
import type { Sort } from '../../foundation/lists/table/sorting'
import { useStore } from '../../foundation/store'

export type VoucherPage = Procedures['vouchers_page']['Returns']
export type VoucherQuestion = Procedures['vouchers_page']['Args']

export interface ListedVoucher extends Omit<CashVoucher, 'tenant_id'> {
  /** Below 0 for money that was paid. */
  signed: number
  /** It was voided. */
  _muted: boolean
}

export const PAGE_SIZE = 50

const voucherPages = pagesOf(
  'vouchers_page',
  (question: VoucherQuestion) => question,
  (voucher): ListedVoucher => ({
    ...voucher,
    signed: voucher.kind === 'receipt' ? voucher.amount : -voucher.amount,
    _muted: voucher.status === 'void',
  }),
)

/** The vouchers that are sought, one page at a time. */
export function useVoucherPage(question: VoucherQuestion) {
  // Nobody reads the table itself: it holds what was issued and voided here.
  const changed = useStore(sharedTables.cash_vouchers.state, ({ rows }) => rows)
  const [sort, onSort] = useState<Sort>()
  const sent = JSON.stringify({ ...question, p_sort: sort?.key ?? null, p_dir: sort?.dir ?? 'asc' })
  const same = useMemo((): VoucherQuestion => JSON.parse(sent), [sent])
  return {
    ...useServerPage(voucherPages, same, { size: PAGE_SIZE, version: changed }),
    readAll: () => readServerPages(voucherPages, same),
    sort,
    onSort,
  }
}
