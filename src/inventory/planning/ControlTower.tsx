import { useMemo } from 'react'
import { tabName } from '../../foundation/access/tabs'
import type { Shipment } from '../../foundation/backend/schema'
import type { AnyDetail, KpiDetail } from '../../foundation/dashboard/KpiDetailModal'
import { KpiTile } from '../../foundation/dashboard/KpiTile'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { isOpenShipment, shipmentDelays } from '../shipping/shippingRules'
import { SHIPMENT_STATUS_STYLES } from '../shipping/texts'
import type { AbcRow } from './abcClasses'
import { controlTowerKpis, isIdle } from './controlTowerKpis'
import type { LateOrder, SupplierPerformanceRow } from './jsonColumns'
import {
  coverColumn,
  incomingColumn,
  itemColumn,
  onHandColumn,
  shareColumn,
  supplierColumns,
  unitsColumn,
} from './planningColumns'
import type { ReplenishmentRow } from './replenishmentPlan'
import { PLAN_STATUSES, planningText } from './texts'
import type { PlanningPartProps } from './useSupplyPlanning'

interface Tile {
  key: Parameters<typeof planningText>[1]
  value: string
  bad?: boolean
  /** What the figure is made of. */
  detail: Omit<AnyDetail, 'title'>
}

/** How supply stands, in figures that open what they are made of. */
export function ControlTower({ planning, onOpen }: PlanningPartProps) {
  const { lang } = useLanguage()
  const tiles = useMemo(() => tilesOf(planning, lang, onOpen), [planning, lang, onOpen])
  return (
    <>
      <PageHeading title={tabName('scm', 'tower', lang)} />
      <div className="grid grid-cols-2 gap-2 sm:gap-3 md:grid-cols-3 xl:grid-cols-4">
        {tiles.map(({ key, value, bad, detail }) => (
          <KpiTile
            key={key}
            testId={`sc-tile-${key}`}
            valueTestId={`sc-k-${key}`}
            label={planningText(lang, key)}
            value={value}
            bad={bad}
            // The eleventh takes the room of the twelfth.
            className="content-start last:col-span-2"
            detail={{ ...detail, title: planningText(lang, key), empty: planningText(lang, 'no_data') }}
          />
        ))}
      </div>
    </>
  )
}

function tilesOf(
  { plan, abc, suppliers, lateOrders, shipments, today, moves }: PlanningPartProps['planning'],
  lang: Lang,
  onOpen: PlanningPartProps['onOpen'],
): Tile[] {
  const kpis = controlTowerKpis(plan, abc, suppliers, shipments, today, moves)
  const behind = <Row extends object>(
    tab: string,
    idOf: (row: Row) => string,
    rows: Row[],
    cols: ReportColumn<Row>[],
  ): Omit<KpiDetail<Row>, 'title'> => ({ cols, rows, onRow: onOpen && (row => onOpen(tab, idOf(row))) })

  const byCode = ({ code }: { code: string }) => code
  const items = (rows: ReplenishmentRow[], cols = stockColumns(lang)) => behind('replenish', byCode, rows, cols)
  const sold = (rows: AbcRow[], col: ReportColumn<AbcRow>) =>
    behind('abc', byCode, rows, [itemColumn(lang), unitsColumn(lang), col])
  const ships = (rows: Shipment[]) => behind('shipments', ({ id }) => id, rows, shipmentColumns(lang))

  const value: ReportColumn<ReplenishmentRow> = {
    key: 'stockValue',
    label: planningText(lang, 'amount'),
    type: 'money',
    total: 'sum',
  }
  const count = (key: 'stockout' | 'critical' | 'reorder'): Tile => ({
    key,
    value: formatInt(kpis[key]),
    bad: key !== 'reorder' && kpis[key] > 0,
    detail: items(plan.filter(({ status }) => status === key)),
  })
  return [
    count('stockout'),
    count('critical'),
    count('reorder'),
    {
      key: 'idle',
      value: `${SAR(kpis.idleValue)} (${kpis.idlePct}%)`,
      detail: items(plan.filter(isIdle), [...stockColumns(lang), value]),
    },
    {
      key: 'turnover',
      value: kpis.turnover === null ? '—' : formatInt(kpis.turnover),
      detail: sold(
        abc.filter(({ units }) => units > 0),
        { key: 'value', label: planningText(lang, 'amount'), type: 'money', total: 'sum' },
      ),
    },
    {
      key: 'ontime',
      value: kpis.avgOnTime === null ? '—' : `${kpis.avgOnTime}%`,
      detail: behind('perf', ({ supplier }: SupplierPerformanceRow) => supplier, suppliers, supplierColumns(lang)),
    },
    {
      key: 'overdue',
      value: formatInt(kpis.overduePOs),
      bad: kpis.overduePOs > 0,
      detail: behind('orders', ({ id }) => id, lateOrders, lateOrderColumns(lang)),
    },
    { key: 'ship', value: formatInt(kpis.openShipments), detail: ships(shipments.filter(isOpenShipment)) },
    {
      key: 'late',
      value: formatInt(kpis.lateShipments),
      bad: kpis.lateShipments > 0,
      detail: ships(shipments.filter(shipment => shipmentDelays(shipment, today).late > 0)),
    },
    {
      key: 'a',
      value: formatInt(kpis.aItems),
      detail: sold(
        abc.filter(({ cls }) => cls === 'A'),
        shareColumn(lang),
      ),
    },
    {
      key: 'value',
      value: SAR(kpis.stockValue),
      detail: items(
        plan.filter(({ stockValue }) => stockValue > 0),
        [itemColumn(lang), onHandColumn(lang), value],
      ),
    },
  ]
}

const stockColumns = (lang: Lang): ReportColumn<ReplenishmentRow>[] => [
  itemColumn(lang),
  onHandColumn(lang),
  incomingColumn(lang),
  coverColumn(lang),
  statusColumn(PLAN_STATUSES, lang),
]

const lateOrderColumns = (lang: Lang): ReportColumn<LateOrder>[] => [
  { key: 'number', label: planningText(lang, 'po'), strong: true, ltr: true },
  { key: 'supplier', label: planningText(lang, 'supplier') },
  { key: 'expected', label: planningText(lang, 'expected'), type: 'date', ltr: true },
  { key: 'daysLate', label: planningText(lang, 'days_late'), type: 'num' },
  { key: 'total', label: planningText(lang, 'amount'), type: 'money', total: 'sum' },
]

const shipmentColumns = (lang: Lang): ReportColumn<Shipment>[] => [
  { key: 'number', label: planningText(lang, 'shipment'), strong: true, ltr: true },
  { key: 'party_name', label: planningText(lang, 'party') },
  { key: 'eta', label: planningText(lang, 'eta'), type: 'date', ltr: true },
  { key: 'port_of_entry', label: planningText(lang, 'port') },
  statusColumn(SHIPMENT_STATUS_STYLES, lang),
]
