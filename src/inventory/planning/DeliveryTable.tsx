import { useMemo } from 'react'
import { PageHeading } from '../../foundation/kit/PageHeading'
import type { ReportColumn } from '../../foundation/reports/columns'
import { ReportTable } from '../../foundation/reports/ReportTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { procurementText } from '../procurementTexts'
import type { SupplierPerformanceRow } from './jsonColumns'
import { figureColumn, supplierColumns } from './planningColumns'
import { planningText } from './texts'
import type { PlanningPartProps } from './useSupplyPlanning'

const deliveryColumns = (lang: Lang): ReportColumn<SupplierPerformanceRow>[] => [
  ...supplierColumns(lang),
  figureColumn('avgLead', planningText(lang, 'avg_lead')),
  { key: 'spend', label: planningText(lang, 'spend'), type: 'money', total: 'sum' },
  {
    ...{ key: 'overdue', label: planningText(lang, 'overdue_now'), type: 'num', total: 'sum' },
    render: ({ overdue }) => (
      <span className={overdue > 0 ? 'font-semibold text-rose-700' : ''}>{formatInt(overdue)}</span>
    ),
  },
]

/** How suppliers keep to the days that they named. */
export function DeliveryTable({ planning, focus }: PlanningPartProps) {
  const { lang } = useLanguage()
  const columns = useMemo(() => deliveryColumns(lang), [lang])
  return (
    <>
      <PageHeading title={procurementText(lang, 'perf')} />
      <p className="text-sm text-slate-600">{planningText(lang, 'perf_hint')}</p>
      <ReportTable
        id="sc-perf-table"
        title={procurementText(lang, 'perf')}
        exportName="supplier-delivery"
        columns={columns}
        rows={planning.suppliers}
        rowKey="supplier"
        rowProps={({ supplier }) => ({ 'data-testid': `perf-row-${supplier}` })}
        focus={focus}
        empty={planningText(lang, 'no_data')}
      />
    </>
  )
}
