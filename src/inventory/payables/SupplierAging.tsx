import { useMemo } from 'react'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { formatValue, type ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import type { SupplierAgingRow } from '../jsonColumns'
import type { PaymentTarget } from './SupplierPaymentForm'
import { payablesText } from './texts'

interface SupplierAgingProps {
  rows: SupplierAgingRow[] | undefined
  onPay?: (target: PaymentTarget) => void
}

const NO_ROWS: SupplierAgingRow[] = []
const BUCKETS = { current: 'cur', d1_30: 'd1', d31_60: 'd2', d61_90: 'd3', d90plus: 'd4' } as const

const agingColumns = (lang: Lang): ReportColumn<SupplierAgingRow>[] => [
  { key: 'supplier', label: payablesText(lang, 'sup'), card: 'name' },
  ...(Object.keys(BUCKETS) as (keyof typeof BUCKETS)[]).map(
    (key): ReportColumn<SupplierAgingRow> => ({
      key,
      label: payablesText(lang, BUCKETS[key]),
      type: 'money',
      value: ({ buckets }) => buckets[key] || null,
      render: ({ buckets }) => (buckets[key] ? formatValue('money', buckets[key]) : '—'),
    }),
  ),
  { key: 'outstanding', label: payablesText(lang, 'tot'), type: 'money', strong: true },
]

/** What is owed to each supplier, by the days since it fell due. */
export function SupplierAging({ rows, onPay }: SupplierAgingProps) {
  const { t, lang } = useLanguage()
  const columns = useMemo(() => agingColumns(lang), [lang])
  return (
    <section data-testid="ap-aging" className="grid grid-cols-1 gap-2">
      <PageHeading title={payablesText(lang, 'aging')} />
      <ReportTable<SupplierAgingRow>
        id="ap-aging-table"
        noExport
        pageSize={10}
        rowKey="account"
        columns={columns}
        rows={rows ?? NO_ROWS}
        empty={rows ? payablesText(lang, 'none') : t('ss_loading')}
        rowActions={
          onPay &&
          (({ account, supplier }) => (
            <PayButton testId="pay-supplier-btn" onClick={() => onPay({ account, supplier })} />
          ))
        }
      />
    </section>
  )
}

export function PayButton({ testId, onClick }: { testId: string; onClick: () => void }) {
  const { lang } = useLanguage()
  return (
    <RecordButton testId={testId} onClick={onClick}>
      {payablesText(lang, 'pay')}
    </RecordButton>
  )
}
