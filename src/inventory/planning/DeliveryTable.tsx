import { useMemo } from 'react'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { SupplierPerformanceRow } from './jsonColumns'
import { PlanningTable } from './PlanningTable'
import { figureColumn, supplierColumns } from './planningColumns'
import { planningText } from './texts'
import type { PlanningPartProps } from './useSupplyPlanning'

const deliveryColumns = (lang: Lang): ReportColumn<SupplierPerformanceRow>[] => [
  ...supplierColumns(lang),
  figureColumn('avgLead', planningText(lang, 'avg_lead')),
  { key: 'spend', label: planningText(lang, 'spend'), type: 'money', total: 'sum' },
  {
    key: 'overdue',
    label: planningText(lang, 'overdue_now'),
    type: 'num',
    total: 'sum',
    value: ({ overdue }) => overdue,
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
    <PlanningTable
      tab="perf"
      id="sc-perf-table"
      exportName="supplier-delivery"
      columns={columns}
      rows={planning.suppliers}
      rowKey="supplier"
      rowProps={({ supplier }) => ({ 'data-testid': `perf-row-${supplier}` })}
      focus={focus}
    />
  )
}
