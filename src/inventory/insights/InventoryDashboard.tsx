import { Boxes, Coins, PackageMinus, Warehouse } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import type { InventoryItem } from '../../foundation/backend/schema'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { HeroKpi } from '../../foundation/dashboard/HeroKpi'
import { useFold } from '../../foundation/kit/useFold'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { useStockedItems } from '../neverInStock'
import { inventoryInsights } from './inventoryInsights'
import { StockCharts } from './StockCharts'
import { StockDetail, type StockFigure } from './StockDetail'
import { type DashboardText, inventoryDashboardText } from './texts'

interface InventoryDashboardProps {
  items: readonly InventoryItem[]
  /** How much of each is on its way between branches, by the item's id. */
  travelling?: ReadonlyMap<string, number>
  /** The user came for the charts, which are folded else. */
  asked?: boolean
  onOpenItem: (id: string) => void
}

/** What the stock comes to, and what in it needs attention. */
export function InventoryDashboard({ travelling, asked = false, onOpenItem, ...props }: InventoryDashboardProps) {
  const items = useStockedItems(props.items)
  // The figures of many thousand items take a moment; the register shows and answers meanwhile.
  const counted = useDeferredValue<readonly InventoryItem[] | null>(items, null)
  const figures = useMemo(() => counted && inventoryInsights({ items: counted, travelling }), [counted, travelling])
  const { lang } = useLanguage()
  const [kept, toggleKept] = useFold('charts_inventory')
  const [unfolded, setUnfolded] = useState(asked)
  const charts = kept || unfolded
  function toggleCharts() {
    if (kept || !unfolded) toggleKept()
    setUnfolded(false)
  }
  const [open, setOpen] = useState<StockFigure>()

  // Keeps about the room that the dashboard takes, so that the list doesn't jump.
  if (!figures) return <div aria-busy="true" className={charts ? 'min-h-screen' : 'min-h-11.5'} />

  const text: DashboardText = key => inventoryDashboardText(lang, key)
  const card = (id: string, icon: typeof Boxes, figure: StockFigure, value: string) => ({
    id,
    icon,
    label: text(figure),
    value,
    onClick: () => setOpen(figure),
  })
  const { totalItems, stockValue, lowStock, outOfStock, warehouses, overstockValue, noCost } = figures
  return (
    <div data-testid="inventory-dashboard" className="grid grid-cols-1 gap-3">
      <FigureRow
        items={[
          card('items', Boxes, 'k_items', formatInt(totalItems)),
          card('value', Coins, 'k_val', SAR(stockValue)),
          {
            ...card('low', PackageMinus, 'k_low', formatInt(lowStock)),
            sub: outOfStock > 0 ? fillTemplate(text('out'), { n: formatInt(outOfStock) }) : undefined,
            warn: lowStock > 0,
          },
          card('wh', Warehouse, 'k_wh', formatInt(warehouses)),
        ]}
        charts={{ testId: 'inv-charts', open: charts, onToggle: toggleCharts }}
      />
      {charts && (
        <>
          <HeroKpi
            testId="inv-hero"
            title={text('hero')}
            caption={text('hero_caption')}
            value={SAR(stockValue)}
            chips={[
              [text('k_items'), formatInt(totalItems)],
              [text('chip_over'), SAR(overstockValue)],
              [text('chip_nocost'), formatInt(noCost)],
            ]}
          />
          <StockCharts figures={figures} text={text} onOpen={setOpen} />
        </>
      )}
      {open && (
        <StockDetail
          figure={open}
          items={items}
          travelling={travelling}
          onOpenItem={onOpenItem}
          onClose={() => setOpen(undefined)}
        />
      )}
    </div>
  )
}
