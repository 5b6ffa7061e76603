import { useMemo } from 'react'
import { useServerPage } from '../../foundation/backend/serverPages'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { useLanguage } from '../../foundation/text/language'
import type { PayableBill } from '../jsonColumns'
import { openBillColumns } from './openBillColumns'
import { PayButton } from './SupplierAging'
import type { PaymentTarget } from './SupplierPaymentForm'
import { readOpenBills, usePaidHere } from './supplierFigures'
import { payablesText } from './texts'

const PAGE_SIZE = 10
const ALL = {}

/** The bills that wait for their payment, those that fall due first at the top. */
export function OpenBills({ onPay }: { onPay?: (target: PaymentTarget) => void }) {
  const { t, lang } = useLanguage()
  const bills = useServerPage(readOpenBills, ALL, { size: PAGE_SIZE, version: usePaidHere() })
  const columns = useMemo(() => openBillColumns(lang), [lang])
  return (
    <section data-testid="ap-bills" className="grid grid-cols-1 gap-2">
      <PageHeading title={payablesText(lang, 'bills')} />
      {bills.error && bills.count === null ? (
        <NotLoaded id="ap-bills" onRetry={bills.retry} />
      ) : (
        <ReportTable<PayableBill>
          id="ap-bills-table"
          noExport
          pageSize={PAGE_SIZE}
          columns={columns}
          rows={bills.rows}
          serverPage={{ total: bills.count ?? 0, page: bills.page, setPage: bills.setPage }}
          empty={bills.count === null ? t('ss_loading') : payablesText(lang, 'none')}
          rowActions={
            onPay &&
            (({ account, supplier, id }) => (
              <PayButton testId="pay-bill-btn" onClick={() => onPay({ account, supplier, billId: id })} />
            ))
          }
        />
      )}
    </section>
  )
}
