import type { InventoryItem } from '../../foundation/backend/schema'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import type { Lang } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { AbcRow } from './abcClasses'
import type { SupplierPerformanceRow } from './jsonColumns'
import type { ReplenishmentRow } from './replenishmentPlan'
import { planningText } from './texts'

type Figure<Row> = { [Key in keyof Row]: Row[Key] extends number | null ? Key : never }[keyof Row] & string

/** A quantity, or a dash where there is none. */
export const figureColumn = <Row extends object>(
  key: Figure<Row>,
  label: string,
  unit: '' | '%' = '',
): ReportColumn<Row> & { value: (row: Row) => unknown } => ({
  key,
  label,
  type: unit ? 'pct' : 'qty',
  value: row => row[key],
  render: row => (row[key] === null ? '—' : `${formatInt(row[key])}${unit}`),
})

export const itemColumn = <Row extends { item: InventoryItem; code: string }>(lang: Lang): ReportColumn<Row> => ({
  key: 'item',
  label: planningText(lang, 'item'),
  strong: true,
  text: ({ item, code }) => `${item.name} ${code}`,
  render: ({ item, code }) => (
    <span dir={lang === 'en' ? 'ltr' : 'rtl'}>
      <bdi>{item.name}</bdi> <bdi className="whitespace-nowrap font-normal text-slate-600">{code}</bdi>
    </span>
  ),
})

export const onHandColumn = (lang: Lang) => figureColumn<ReplenishmentRow>('onHand', planningText(lang, 'on_hand'))
export const incomingColumn = (lang: Lang) => figureColumn<ReplenishmentRow>('incoming', planningText(lang, 'incoming'))
export const coverColumn = (lang: Lang) => figureColumn<ReplenishmentRow>('daysOfCover', planningText(lang, 'cover'))

export const unitsColumn = (lang: Lang) => figureColumn<AbcRow>('units', planningText(lang, 'units'))
export const shareColumn = (lang: Lang): ReportColumn<AbcRow> => ({
  ...figureColumn('share', planningText(lang, 'share'), '%'),
  card: 'plain',
})

export const supplierColumns = (lang: Lang): ReportColumn<SupplierPerformanceRow>[] => [
  { key: 'supplier', label: planningText(lang, 'supplier'), strong: true },
  figureColumn('orders', planningText(lang, 'orders')),
  { ...figureColumn('onTimePct', planningText(lang, 'on_time_pct'), '%'), card: 'figure' },
  figureColumn('avgDelay', planningText(lang, 'avg_delay')),
]
