import { useMemo } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { Sparkline } from '../../foundation/charts/Sparkline'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { type Translate, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import type { SupplierPerformance } from '../jsonColumns'

const GOOD = 'text-emerald-700'
const BAD = 'text-rose-700'

/** What went up is for the worse. */
const Change = ({ value, unit = '' }: { value: number | null; unit?: string }) =>
  value === null ? (
    '-'
  ) : (
    <bdi className={value > 0 ? BAD : GOOD}>
      {ltr(`${value > 0 ? '+' : ''}${value.toFixed(1)}${unit ? '' : '%'}`)}
      {unit && ` ${unit}`}
    </bdi>
  )

const performanceColumns = (t: Translate): ReportColumn<SupplierPerformance>[] => [
  { key: 'supplier', label: t('supplier'), strong: true },
  { key: 'poCount', label: t('vendor_po_count'), type: 'num' },
  {
    key: 'fulfillmentRate',
    label: t('vendor_fulfillment_rate'),
    type: 'pct',
    card: 'figure',
    value: ({ fulfillmentRate }) => fulfillmentRate,
    render: ({ fulfillmentRate: rate }) =>
      rate === null ? (
        '-'
      ) : (
        <span className={`font-semibold ${rate >= 80 ? GOOD : rate >= 50 ? 'text-amber-700' : BAD}`}>
          {Math.round(rate)}%
        </span>
      ),
  },
  {
    key: 'avgDelay',
    label: t('vendor_avg_delay'),
    type: 'num',
    value: ({ avgDelay }) => avgDelay,
    render: ({ avgDelay }) => <Change value={avgDelay} unit={t('days_unit')} />,
  },
  {
    key: 'avgPriceVariance',
    label: t('vendor_price_variance'),
    type: 'pct',
    value: ({ avgPriceVariance }) => avgPriceVariance,
    render: ({ avgPriceVariance }) => <Change value={avgPriceVariance} />,
  },
  {
    key: 'trend',
    label: t('aging_trend'),
    noSort: true,
    noExport: true,
    card: 'none',
    render: ({ trend }) => <Sparkline data={trend} />,
  },
]

const NO_ROWS: SupplierPerformance[] = []

/** How well each supplier delivers and keeps its prices, by its orders. */
export function SupplierPerformanceMatrix() {
  const { t } = useLanguage()
  const { figures, failed, retry } = useFigures('supplier_performance', {})
  const columns = useMemo(() => performanceColumns(t), [t])
  return (
    <section data-testid="vendor-matrix" className="grid grid-cols-1 gap-3">
      {failed && !figures ? (
        <NotLoaded id="vendor-matrix" onRetry={retry} />
      ) : (
        <ReportTable
          id="vendor-matrix-table"
          title={t('vendor_matrix_tab')}
          exportName="supplier-performance"
          rowKey="supplier"
          columns={columns}
          rows={figures ?? NO_ROWS}
          empty={t(figures ? 'vendor_matrix_empty' : 'ss_loading')}
        />
      )}
    </section>
  )
}
