import { useMemo } from 'react'
import { useServerPage } from '../../foundation/backend/serverPages'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { type LoggedPayment, readLatestPayments, usePaidHere } from './supplierFigures'
import { payablesText } from './texts'

const LATEST = 20

const paymentColumns = (lang: Lang): ReportColumn<LoggedPayment>[] => [
  { key: 'date', label: payablesText(lang, 'date'), type: 'date', ltr: true, card: 'plain' },
  { key: 'supplier_name', label: payablesText(lang, 'sup'), card: 'name' },
  { key: 'amount', label: payablesText(lang, 'amt'), type: 'money' },
  {
    key: 'method',
    label: payablesText(lang, 'meth'),
    card: 'plain',
    text: ({ method }) => payablesText(lang, method === 'cash' ? 'cash' : 'bank'),
  },
  { key: 'ref', label: payablesText(lang, 'ref'), card: 'plain' },
]

/** What suppliers were paid last. */
export function SupplierPaymentsLog({ onTakeBack }: { onTakeBack?: (id: string) => Promise<boolean> }) {
  const { t, lang } = useLanguage()
  const payments = useServerPage(readLatestPayments, null, { size: LATEST, version: usePaidHere() })
  const columns = useMemo(() => paymentColumns(lang), [lang])
  return (
    <section data-testid="ap-payments" className="grid grid-cols-1 gap-2">
      <PageHeading title={payablesText(lang, 'pays')} />
      {payments.error && payments.count === null ? (
        <NotLoaded id="ap-payments" onRetry={payments.retry} />
      ) : (
        <ReportTable<LoggedPayment>
          id="ap-payments-table"
          noExport
          pageSize={10}
          columns={columns}
          rows={payments.rows}
          rowActions={
            onTakeBack &&
            (payment =>
              payment.takenBack ? (
                <span className="text-sm text-slate-600">{payablesText(lang, 'taken_back')}</span>
              ) : (
                <CrudRowActions
                  id="pay"
                  row={payment}
                  actions={[
                    {
                      key: 'take-back',
                      testId: 'pay-take-back',
                      label: payablesText(lang, 'take_back'),
                      asks: true,
                      show: ({ alone }) => alone,
                      onClick: ({ id }) => onTakeBack(id),
                    },
                  ]}
                />
              ))
          }
          empty={payments.count === null ? t('ss_loading') : payablesText(lang, 'nopay')}
        />
      )}
    </section>
  )
}
