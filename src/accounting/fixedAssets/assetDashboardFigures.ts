import type { DepreciationRun, FixedAsset } from '../../foundation/backend/schema'
import { sumByKey, topWithOther } from '../../foundation/charts/series'
import { num, roundCents } from '../../foundation/text/numbers'
import {
  accumulatedDepreciation,
  depreciableBase,
  depreciationEndMonth,
  depreciationForMonth,
  depreciationRunLines,
  monthIndex,
  netBookValue,
} from './depreciation'

interface DashboardInput {
  assets: readonly FixedAsset[]
  runs: readonly Pick<DepreciationRun, 'asset_id' | 'period'>[]
  month: string
}

/** An asset that the company still has, as a month leaves it. */
export interface AssetFigures {
  id: string
  name: string
  category: string
  cost: number
  accum: number
  nbv: number
  charge: number
}

const LISTED = 6
/** This month and the next five. */
const NEAR_MONTHS = 5

/** What the company's assets are worth in a month, and which of them need a look. */
export function assetDashboardFigures({ assets, runs, month }: DashboardInput) {
  const now = monthIndex(month) ?? 0
  const active = assets
    .filter(({ status }) => status !== 'disposed')
    .map(asset => {
      const accum = accumulatedDepreciation(asset, month)
      const base = depreciableBase(asset)
      const end = depreciationEndMonth(asset)
      const full = base > 0 && accum >= base - 0.005
      return {
        id: asset.id,
        name: asset.name,
        category: asset.category ?? '',
        cost: num(asset.cost),
        accum,
        nbv: netBookValue(asset, month),
        charge: depreciationForMonth(asset, month),
        full,
        near: !full && end !== null && end >= now && end <= now + NEAR_MONTHS,
      }
    })
  const sum = (amountOf: (asset: AssetFigures) => number) =>
    roundCents(active.reduce((total, asset) => total + amountOf(asset), 0))
  const full = active.filter(asset => asset.full)
  const near = active.filter(asset => asset.near)
  const byCategory = sumByKey(
    active.filter(({ nbv }) => nbv > 0),
    ({ category }) => category,
    ({ nbv }) => nbv,
  )
  return {
    list: active as AssetFigures[],
    disposed: assets.length - active.length,
    cost: sum(({ cost }) => cost),
    accum: sum(({ accum }) => accum),
    nbv: sum(({ nbv }) => nbv),
    monthly: sum(({ charge }) => charge),
    pending: depreciationRunLines(assets, runs, month).lines.length,
    byCategory: topWithOther(byCategory),
    full: { count: full.length, first: full.slice(0, LISTED) as AssetFigures[] },
    near: { count: near.length, first: near.slice(0, LISTED) as AssetFigures[] },
  }
}
