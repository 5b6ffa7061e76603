import type { DepreciationRun, FixedAsset } from '../../foundation/backend/schema'
import { monthKey } from '../../foundation/charts/series'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { addDays } from '../../foundation/text/dates'
import { num, roundCents, roundMoney } from '../../foundation/text/numbers'

type Amounts = Pick<FixedAsset, 'cost' | 'salvage_value' | 'useful_life_months'>
type Life = Pick<FixedAsset, 'acquisition_date' | 'useful_life_months' | 'status' | 'disposed_at'>

/** What its depreciation follows from. The database works it out once more when a month is posted. */
export type DepreciatedAsset = Amounts & Life

/** The opening balances hold what an asset lost before them. */
const isOpened = ({ opened_on }: { opened_on?: string | null }, month: string) =>
  Boolean(opened_on) && month < monthKey(addDays(1, new Date(`${opened_on}`)))

export const isMonth = (text: string): boolean => /^\d{4}-(0[1-9]|1[0-2])$/.test(text)

/** A month as a number, so that months can be counted. */
export function monthIndex(month: string): number | null {
  const [, year, number] = /^(\d{4})-(\d\d)$/.exec(month) ?? []
  return year ? Number(year) * 12 + Number(number) - 1 : null
}

/** All that an asset loses in its life. */
export const depreciableBase = ({ cost, salvage_value }: Amounts): number =>
  Math.max(roundMoney(num(cost) - num(salvage_value)), 0)

export function monthlyDepreciation(asset: Amounts): number {
  const life = num(asset.useful_life_months)
  // Whole halalas: binary fractions of a riyal would turn some halves down.
  return life > 0 ? fromHalalas(Math.round(toHalalas(depreciableBase(asset)) / life)) : 0
}

const firstMonth = (asset: Life) => monthIndex(monthKey(asset.acquisition_date))
const lifeMonths = (asset: Pick<Life, 'useful_life_months'>) => Math.max(Math.floor(num(asset.useful_life_months)), 0)

/** The last month that carries a charge: of its life, or before the one in which the asset went. */
export function depreciationEndMonth(asset: Life): number | null {
  const first = firstMonth(asset)
  if (first === null) return null
  const last = first + lifeMonths(asset) - 1
  const gone = asset.status === 'active' ? null : monthIndex(monthKey(asset.disposed_at))
  return gone === null ? last : Math.min(last, gone - 1)
}

/** What an asset loses at each age in months, in halalas. */
function chargesByAge(asset: DepreciatedAsset): (age: number) => number {
  const base = toHalalas(depreciableBase(asset))
  const monthly = toHalalas(monthlyDepreciation(asset))
  const finalAge = lifeMonths(asset) - 1
  return age => {
    const rest = base - monthly * age
    return Math.max(age === finalAge ? rest : Math.min(monthly, rest), 0)
  }
}

/** The age of an asset in a month, and its age in the last month that carries a charge. */
function agesIn(asset: Life, month: string): { age: number; lastAge: number } | null {
  const [first, last, index] = [firstMonth(asset), depreciationEndMonth(asset), monthIndex(month)]
  return first === null || last === null || index === null ? null : { age: index - first, lastAge: last - first }
}

/** What an asset loses in a month. The last month of its life takes what is left. */
export function depreciationForMonth(asset: DepreciatedAsset, month: string): number {
  const ages = agesIn(asset, month)
  return ages && ages.age >= 0 && ages.age <= ages.lastAge ? fromHalalas(chargesByAge(asset)(ages.age)) : 0
}

/** What an asset has lost up to the end of a month. */
export function accumulatedDepreciation(asset: DepreciatedAsset, month: string): number {
  const { age, lastAge } = agesIn(asset, month) ?? { age: -1, lastAge: -1 }
  const chargeAt = chargesByAge(asset)
  let sum = 0
  for (let at = 0; at <= Math.min(age, lastAge); at++) sum += chargeAt(at)
  return fromHalalas(sum)
}

export const netBookValue = (asset: DepreciatedAsset, month: string): number =>
  roundMoney(num(asset.cost) - accumulatedDepreciation(asset, month))

/** What an asset lost before a month that isn't posted. */
export interface OpenDepreciation {
  asset_id: string
  amount: number
  /** In closed periods, where it can't be. */
  closed: number
}

export interface DepreciationLine<Asset = FixedAsset> {
  asset: Asset
  amount: number
}

/** What there is to post for a month, and the assets that somebody has posted before. */
export function depreciationRunLines<
  Asset extends DepreciatedAsset & Pick<FixedAsset, 'id'> & { opened_on?: string | null },
>(assets: readonly Asset[], runs: readonly Pick<DepreciationRun, 'asset_id' | 'period'>[], month: string) {
  const posted = new Set(runs.filter(({ period }) => period === month).map(({ asset_id }) => asset_id))
  const lines: DepreciationLine<Asset>[] = []
  const skipped: { asset: Asset; reason: 'already_posted' }[] = []
  for (const asset of assets) {
    const amount = depreciationForMonth(asset, month)
    if (amount <= 0) continue
    if (posted.has(asset.id) || isOpened(asset, month)) skipped.push({ asset, reason: 'already_posted' })
    else lines.push({ asset, amount })
  }
  return { lines, skipped, total: roundCents(lines.reduce((sum, { amount }) => sum + amount, 0)) }
}
