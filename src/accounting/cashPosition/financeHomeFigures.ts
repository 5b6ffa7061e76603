import type { HrRequest, SalesInvoice } from '../../foundation/backend/schema'
import {
  monthsUpTo,
  type RankedItem,
  type SeriesPoint,
  sumByKey,
  topSharePercent,
  topWithOther,
} from '../../foundation/charts/series'
import type { Insight } from '../../foundation/dashboard/insights'
import { categoryName } from '../../foundation/reference/expenseCategories'
import type { Lang } from '../../foundation/text/language'
import { roundCents } from '../../foundation/text/numbers'

/** What the database sums up for the overview. */
export interface CashPosition {
  today: string
  /** Months without any amount are left out. */
  months: (SeriesPoint & { kind: 'sales' | 'buys' | 'exps' })[]
  todaySales: number
  /** What was spent this year, the largest category first. */
  categories: RankedItem[]
  cash: number
  bank: number
  todayFlow: number
  /** Whether anything was ever sold or booked. */
  traded: boolean
  lowStock: number
  /** Those that miss most. */
  lowItems: { id: string; name: string; qty: number; min: number }[]
  recent: (Pick<SalesInvoice, 'id' | 'number' | 'customer_name' | 'date' | 'status'> & { riyals: number })[]
  /** Those that wait for an administrator's last word; only administrators get them. */
  requests: HrRequest[]
}

type FinanceInsight = Insight<
  'drop' | 'growth' | 'forecast' | 'loss' | 'runway' | 'topExpense' | 'lowStock' | 'pending' | 'steady'
>

const MIN_CHANGE = 15
const MIN_TOP_SHARE = 40

/** What the sums mean: how the month compares, how it may end, and for how long the money lasts. */
export function financeHomeFigures(position: CashPosition, pendingApprovals = 0, lang: Lang = 'ar') {
  const { today, months, cash, bank, lowStock } = position
  const categories = sumByKey(
    position.categories,
    ({ name }) => categoryName(name, lang),
    ({ value }) => value,
  )
  const monthsOf = (wanted: 'sales' | 'buys' | 'exps') =>
    monthsUpTo(
      today,
      months.filter(({ kind }) => kind === wanted),
    )
  const {
    series: sales,
    prevYear,
    thisMonth: monthSales,
    lastMonth: previousSales,
    monthChange,
    paceChange,
    shownChange,
    forecast,
  } = monthsOf('sales')
  const { series: buys } = monthsOf('buys')
  const { series: exps } = monthsOf('exps')
  const net = sales.map(({ key, value }, at) => ({ key, value: roundCents(value - buys[at].value - exps[at].value) }))

  const monthNet = net[net.length - 1].value
  const liquidity = roundCents(cash + bank)
  const spent = buys.map(({ value }, at) => value + exps[at].value)
  // Months before the first one that cost anything would make the money last longer than it does.
  const lastMonths = spent.slice(spent.findIndex(value => value !== 0)).slice(-4, -1)
  const outflow = lastMonths.reduce((sum, value) => sum + value, 0) / lastMonths.length
  const runway = liquidity > 0 && outflow > 0 ? roundCents(liquidity / outflow) : null

  const insights: FinanceInsight[] = []
  const tell = (id: FinanceInsight['id'], tone: Insight['tone'], params: Insight['params'] = {}) =>
    insights.push({ id, tone, params })

  if (paceChange !== null && paceChange <= -MIN_CHANGE) tell('drop', 'risk', { n: -paceChange })
  if (monthChange !== null && monthChange >= MIN_CHANGE) tell('growth', 'good', { n: monthChange })
  if (forecast !== null) tell('forecast', 'info', { v: forecast, p: previousSales })
  if (monthNet < 0) tell('loss', 'risk', { v: -monthNet })
  if (runway !== null) tell('runway', runway < 2 ? 'risk' : runway < 4 ? 'warn' : 'good', { n: runway })
  const topShare = topSharePercent(categories)
  if (categories.length >= 3 && topShare >= MIN_TOP_SHARE) {
    tell('topExpense', 'warn', { name: categories[0].name, n: topShare })
  }
  if (lowStock > 0) tell('lowStock', 'warn', { n: lowStock })
  if (pendingApprovals > 0) tell('pending', 'info', { n: pendingApprovals })
  if (insights.length === 0 && position.traded) tell('steady', 'good')

  return {
    sales,
    buys,
    exps,
    net,
    prevYear,
    monthSales,
    monthNet,
    shownChange,
    liquidity,
    runway,
    insights,
    expenseCats: topWithOther(categories),
  }
}
