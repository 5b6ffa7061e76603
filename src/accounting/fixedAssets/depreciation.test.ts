import { expect, test } from 'vitest'
import {
  accumulatedDepreciation,
  type DepreciatedAsset,
  depreciationForMonth,
  depreciationRunLines,
  monthlyDepreciation,
  netBookValue,
} from './depreciation'

const asset = (changes: Partial<DepreciatedAsset> = {}): DepreciatedAsset => ({
  ...{ acquisition_date: '2026-01-20', cost: 1200, salvage_value: 0, useful_life_months: 12 },
  ...{ status: 'active', disposed_at: null, ...changes },
})

const MONTHS = ['2025-12', '2026-01', '2026-02', '2026-03', '2026-04', '2026-05', '2026-06', '2026-07', '2026-08']

test.each<[string, Partial<DepreciatedAsset>, number[]]>([
  ['whole months, from the one in which it was bought', {}, [0, 100, 100, 100, 100, 100, 100, 100, 100]],
  ['the last month takes a little more', { cost: 1000, useful_life_months: 3 }, [0, 333.33, 333.33, 333.34]],
  [
    'or a little less',
    { cost: 1000, useful_life_months: 6 },
    [0, 166.67, 166.67, 166.67, 166.67, 166.67, 166.65, 0, 0],
  ],
  [
    'or more than a little',
    { cost: 100, useful_life_months: 7 },
    [0, 14.29, 14.29, 14.29, 14.29, 14.29, 14.29, 14.26, 0],
  ],
  ['halalas run out early', { cost: 0.04, useful_life_months: 6 }, [0, 0.01, 0.01, 0.01, 0.01, 0, 0, 0]],
  ['nothing once it is gone', { status: 'disposed', disposed_at: '2026-05-10' }, [0, 100, 100, 100, 100, 0, 0]],
  ['nothing when it goes in its first month', { status: 'disposed', disposed_at: '2026-01-31' }, [0, 0, 0]],
  ['nothing below what is left at the end', { salvage_value: 1200 }, [0, 0, 0]],
  ['nothing without a date', { acquisition_date: '' }, [0, 0, 0]],
])('%s', (_, changes, charges) => {
  expect(charges.map((_, at) => depreciationForMonth(asset(changes), MONTHS[at]))).toEqual(charges)
})

test('what was lost and what is left', () => {
  expect(accumulatedDepreciation(asset(), '2026-06')).toBe(600)
  expect([netBookValue(asset(), '2025-12'), netBookValue(asset(), '2026-12')]).toEqual([1200, 0])
  const van = asset({ cost: 10000, salvage_value: 1000, useful_life_months: 60 })
  expect([monthlyDepreciation(van), netBookValue(van, '2040-01')]).toEqual([150, 1000])
  const sold = asset({ status: 'disposed', disposed_at: '2026-05-10' })
  expect(['2026-03', '2026-04', '2027-01'].map(month => accumulatedDepreciation(sold, month))).toEqual([300, 400, 400])
  expect(netBookValue(asset({ acquisition_date: '2026' }), '2026-06')).toBe(1200)
})

test('a month lists what is still to post, and what somebody posted before', () => {
  const [van, truck, old] = [
    { id: 'van', ...asset({ cost: 0.3 * 12 }) },
    { id: 'truck', ...asset() },
    { id: 'old', ...asset({ useful_life_months: 1 }) },
  ]
  const runs = [
    { asset_id: 'truck', period: '2026-03' },
    { asset_id: 'van', period: '2026-02' },
  ]
  expect(depreciationRunLines([van, truck, old], runs, '2026-03')).toEqual({
    lines: [{ asset: van, amount: 0.3 }],
    skipped: [{ asset: truck, reason: 'already_posted' }],
    total: 0.3,
  })
})
