/*
 * Asks the server for the production figures once and shows them as clickable tiles above a table
 * of the latest orders. Until the figures arrive, a loading or failure screen takes the place of
 * the board. A click on a tile stores its label and its list in `behind`, and that state alone
 * decides whether the records panel is shown. The list says which orders the panel asks for, while
 * the label gives its title and picks the columns added for that figure. Closing the panel clears
 * the state again.
 */
import {
  Banknote,
  Boxes,
  CalendarCheck,
  ClipboardList,
  Factory,
  PackageCheck,
  Recycle,
  TriangleAlert,
} from 'lucide-react'
import { useState } from 'react'
import type { MfgOrder } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { FigureRecords } from '../../foundation/dashboard/FigureRecords'
import { KpiGrid, type KpiItem } from '../../foundation/dashboard/KpiGrid'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { countedOrders, type ProductionList } from './manufacturingSteps'
import { productOf } from './production'
import { manufacturingText, PRODUCTION_ORDER_FLOW } from './texts'

/**
 * The keys that `manufacturingText` accepts, taken from its second parameter, so a tile label or a
 * key of `EXTRA_COLUMNS` that has no text fails the type check.
 */
type Text = Parameters<typeof manufacturingText>[1]

/** What a figure's records tell beside number, product, date and status. */
const EXTRA_COLUMNS = {
  k_produced: ['qty_good'],
  k_cost: ['total_cost'],
  k_wip: ['material_cost'],
  k_scrap: ['qty_good', 'qty_scrap'],
} satisfies { [Key in Text]?: (keyof MfgOrder)[] }

/** How production goes. */
export function ManufacturingOverview({ openTab }: Pick<HubScreenProps, 'openTab'>) {
  const { lang } = useLanguage()
  const { figures, failed, retry } = useFigures('production_figures', {})
  // Undefined while no records panel is open. Label and list are kept together because neither can
  // be worked out from the other: three tiles share the list `month`.
  const [behind, setBehind] = useState<{ label: Text; list: ProductionList }>()
  const text = (key: Text) => manufacturingText(lang, key)
  // `failed` counts only while there are no figures, so figures already held stay on screen
  // whatever it says.
  if (!figures) return failed ? <NotLoaded id="mfg" onRetry={retry} /> : <ScreenLoading />

  // Builds one tile. The label doubles as the tile's id, so each tile needs a label of its own,
  // even where the lists are the same: `k_done`, `k_produced` and `k_cost` all open `month`. The
  // look is spread last and holds the icon and, for some, the warning: scrap warns above 10, so a
  // rate of exactly 10 does not.
  const kpi = (label: Text, list: ProductionList, value: string, look: Pick<KpiItem, 'icon' | 'warn'>): KpiItem => ({
    id: label,
    label: text(label),
    value,
    onClick: () => setBehind({ label, list }),
    ...look,
  })
  return (
    <div data-testid="mfg-overview" className="grid grid-cols-1 gap-4">
      {figures.is_empty && (
        <Notice tone="info" testId="mfg-hint">
          {text('hint_flow')}
        </Notice>
      )}
      <KpiGrid
        items={[
          kpi('k_open', 'open', formatInt(figures.open), { icon: ClipboardList }),
          kpi('k_progress', 'in_progress', formatInt(figures.in_progress), { icon: Factory }),
          kpi('k_late', 'late', formatInt(figures.late), { icon: TriangleAlert, warn: figures.late > 0 }),
          kpi('k_done', 'month', formatInt(figures.month), { icon: CalendarCheck }),
          kpi('k_produced', 'month', formatInt(figures.produced), { icon: PackageCheck }),
          kpi('k_cost', 'month', SAR(figures.cost), { icon: Banknote }),
          kpi('k_wip', 'in_progress', SAR(figures.in_work), { icon: Boxes }),
          kpi('k_scrap', 'completed', `${figures.scrap_rate}%`, { icon: Recycle, warn: figures.scrap_rate > 10 }),
        ]}
      />
      <DashCard title={text('recent')}>
        <DataTable noSort cols={latestColumns(lang)} rows={figures.latest} empty={text('none')} />
      </DashCard>
      {behind && (
        <FigureRecords
          title={text(behind.label)}
          pages={countedOrders}
          list={behind.list}
          columns={behindColumns(lang, behind.label)}
          onTab={() => openTab('orders')}
          onClose={() => setBehind(undefined)}
        />
      )}
    </div>
  )
}

/**
 * The columns that both tables begin with. `text: productOf` works out the shown product from the
 * whole order rather than from `product_name` alone.
 */
const headColumns = (lang: Lang): ReportColumn<MfgOrder>[] => [
  { key: 'number', label: manufacturingText(lang, 'order_no'), ltr: true, card: 'plain' },
  { key: 'product_name', label: manufacturingText(lang, 'product'), strong: true, text: productOf },
]

const latestColumns = (lang: Lang): ReportColumn<MfgOrder>[] => [
  ...headColumns(lang),
  quantityColumn('qty_planned', manufacturingText(lang, 'qty_planned')),
  statusColumn(PRODUCTION_ORDER_FLOW, lang),
]

/**
 * Adds the columns that explain the clicked figure. `k_cost` adds `total_cost` as money under the
 * tile's own label; `k_scrap` adds two quantities, which need the labels `good` and `scrap` to be
 * told apart. A figure without an entry, such as `k_late`, adds none. The type comes from the
 * key's beginning, so a quantity whose key doesn't start with `qty` would be shown as money.
 */
const behindColumns = (lang: Lang, figure: Text): ReportColumn<MfgOrder>[] => [
  ...headColumns(lang),
  { key: 'due_date', label: manufacturingText(lang, 'due'), ltr: true },
  statusColumn(PRODUCTION_ORDER_FLOW, lang),
  ...(figure in EXTRA_COLUMNS ? EXTRA_COLUMNS[figure as keyof typeof EXTRA_COLUMNS] : []).map(
    (key): ReportColumn<MfgOrder> => ({
      key,
      type: key.startsWith('qty') ? 'qty' : 'money',
      label: manufacturingText(lang, figure === 'k_scrap' ? (key === 'qty_good' ? 'good' : 'scrap') : figure),
    }),
  ),
]
