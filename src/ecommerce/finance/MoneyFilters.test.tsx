import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useStanding } from './MoneyFilters'

test('figures that stay for a while are still those of their own period, on paper too', () => {
  const [march, april] = [{ from: '2026-03-01' }, { from: '2026-04-01' }]
  const { result, rerender } = renderHook(([figures, filters]) => useStanding(figures, filters), {
    initialProps: [null, march] as [{ total: number } | null, { from: string }],
  })
  expect(result.current.figures).toBeNull()
  rerender([{ total: 3 }, march])
  rerender([null, april])
  expect(result.current).toEqual({ figures: { total: 3 }, filters: march })
  rerender([{ total: 4 }, april])
  expect(result.current).toEqual({ figures: { total: 4 }, filters: april })
})
