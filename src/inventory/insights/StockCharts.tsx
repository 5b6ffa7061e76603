import { OTHER } from '../../foundation/charts/series'
import { AlertList } from '../../foundation/dashboard/AlertList'
import { BarList } from '../../foundation/dashboard/BarList'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { DonutChart } from '../../foundation/dashboard/DonutChart'
import { Gauge } from '../../foundation/dashboard/Gauge'
import { InsightsPanel } from '../../foundation/dashboard/InsightsPanel'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, formatRiyals, SAR } from '../../foundation/text/numbers'
import type { InventoryFigures, InventoryInsight } from './inventoryInsights'
import type { StockFigure } from './StockDetail'
import type { DashboardText } from './texts'

interface StockChartsProps {
  figures: InventoryFigures
  text: DashboardText
  /** Opens the list behind a figure. */
  onOpen: (figure: StockFigure) => void
}

const HEALTH: Record<string, Parameters<DashboardText>[0]> = { ok: 'ok', low: 'low', out: 'out_' }

/** What the figures of the stock mean, and how it is made up. */
export function StockCharts({ figures, text, onOpen }: StockChartsProps) {
  const { totalItems, lowStock, outOfStock, lowPct } = figures
  const whole = formatInt(totalItems)
  const item = { key: 'name', label: text('item'), strong: true } as const
  const qty = quantityColumn('qty', text('qty'))
  const min = quantityColumn('min', text('min'))
  return (
    <>
      <InsightsPanel
        title={text('insights')}
        badge={text('insights_badge')}
        items={figures.insights.map(insight => ({ ...insight, text: sentence(insight, text) }))}
      />
      <div className="grid grid-cols-1 gap-3 md:grid-cols-3">
        <DashCard title={text('byWh')}>
          <BarList
            rows={figures.byWarehouse}
            nameOf={name => (name === OTHER ? text('other') : name)}
            fmt={formatRiyals}
          />
        </DashCard>
        <DashCard title={text('abc')}>
          <DonutChart
            slices={figures.abc}
            center={whole}
            nameOf={letter => `${text('abc_class')} ${letter}`}
            fmt={formatInt}
          />
        </DashCard>
        <DashCard title={text('gauge')}>
          <Gauge value={100 - lowPct} label={ltr(`${100 - lowPct}%`)} sub={text('gauge_caption')} goodAbove={80} />
        </DashCard>
      </div>
      <div className="grid grid-cols-1 gap-3 sm:grid-cols-2 xl:grid-cols-[1fr_1fr_1.4fr]">
        <DashCard title={text('health')}>
          <DonutChart slices={figures.health} center={whole} nameOf={state => text(HEALTH[state])} fmt={formatInt} />
        </DashCard>
        <DashCard title={text('alerts')}>
          <AlertList
            items={[
              [outOfStock, text('a_out'), () => onOpen('a_out')],
              [lowStock - outOfStock, text('a_low'), () => onOpen('a_low')],
            ]}
          />
        </DashCard>
        {/* Names need more room than the charts beside them. */}
        <div className="grid sm:max-xl:col-span-2">
          <DashCard title={text('lowT')} testId="inv-low">
            <DataTable cols={[item, { ...qty, card: 'figure' }, min]} rows={figures.lowList} noSort />
          </DashCard>
        </div>
      </div>
      <DashCard title={text('topT')}>
        <DataTable
          cols={[item, qty, { key: 'value', label: text('val'), type: 'money' }]}
          rows={figures.topValue}
          noSort
        />
      </DashCard>
    </>
  )
}

function sentence({ id, params }: InventoryInsight, text: DashboardText): string {
  const { v, ...counts } = params
  const shown = Object.entries(counts).map(([name, value]) => [name, formatInt(value)])
  return fillTemplate(text(`i_${id}`), { ...Object.fromEntries(shown), v: SAR(v) })
}
