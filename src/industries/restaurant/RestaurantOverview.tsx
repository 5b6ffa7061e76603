import { Banknote, ChefHat, ClipboardList, Percent, Receipt, ShoppingBag } from 'lucide-react'
import { useState } from 'react'
import type { RestOrder } from '../../foundation/backend/schema'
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
import { rounded } from '../frame/materials'
import type { RestaurantDay } from './jsonColumns'
import { foodCostPct } from './menu'
import { countedOrders } from './restaurantSteps'
import { RESTAURANT_ORDER_STATUSES, restaurantText } from './texts'

type Text = Parameters<typeof restaurantText>[1]

/** How the day goes. */
export function RestaurantOverview({ openTab }: Pick<HubScreenProps, 'openTab'>) {
  const { lang } = useLanguage()
  const { figures: day, failed, retry } = useFigures('restaurant_day', {})
  const [behind, setBehind] = useState<Text>()
  const text = (key: Text) => restaurantText(lang, key)
  if (!day) return failed ? <NotLoaded id="rest" onRetry={retry} /> : <ScreenLoading />

  const share = foodCostPct(day.sales, day.food)
  const kpi = (label: Text, value: string, look: Pick<KpiItem, 'icon' | 'warn'>): KpiItem => ({
    id: label,
    label: text(label),
    value,
    onClick: () => setBehind(label),
    ...look,
  })
  return (
    <div data-testid="rest-overview" className="grid grid-cols-1 gap-4">
      {day.is_empty && (
        <Notice tone="info" testId="rest-hint">
          {text('hint_flow')}
        </Notice>
      )}
      <KpiGrid
        items={[
          kpi('k_sales', SAR(day.sales), { icon: ShoppingBag }),
          kpi('k_orders', formatInt(day.paid), { icon: Receipt }),
          kpi('k_ticket', SAR(day.paid > 0 ? rounded(day.sales / day.paid, 2) : 0), { icon: ClipboardList }),
          kpi('k_open', formatInt(day.open), { icon: ChefHat }),
          kpi('k_cost', `${share}%`, { icon: Percent, warn: share > 40 }),
          kpi('k_cash', SAR(day.cash), { icon: Banknote }),
        ]}
      />
      <DashCard title={text('top')} testId="rest-top">
        <DataTable noSort cols={topColumns(lang)} rows={day.top} empty={text('none')} />
      </DashCard>
      {behind && (
        <FigureRecords
          title={text(behind)}
          pages={countedOrders}
          list={behind === 'k_open' ? 'open' : 'today'}
          columns={behindColumns(lang)}
          onTab={() => openTab('orders')}
          onClose={() => setBehind(undefined)}
        />
      )}
    </div>
  )
}

const topColumns = (lang: Lang): ReportColumn<RestaurantDay['top'][number]>[] => [
  { key: 'name', label: restaurantText(lang, 'name'), strong: true },
  quantityColumn('qty', restaurantText(lang, 'qty')),
]

const behindColumns = (lang: Lang): ReportColumn<RestOrder>[] => [
  { key: 'number', label: restaurantText(lang, 'order_no'), strong: true, ltr: true },
  { key: 'table_code', label: restaurantText(lang, 'table'), text: ({ table_code }) => table_code || '—', ltr: true },
  statusColumn(RESTAURANT_ORDER_STATUSES, lang),
  { key: 'subtotal', label: restaurantText(lang, 'subtotal'), type: 'money' },
  { key: 'food_cost', label: restaurantText(lang, 'food_cost'), type: 'money' },
]
