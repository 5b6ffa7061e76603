/*
 * Checks the cost arithmetic of a bill and the faults that `validateBom` reports.
 */
import { expect, test } from 'vitest'
import { bomCost, requiredQty, validateBom } from './bomCost'

const line = (component_code: string, qty: number, waste_pct = 0) => ({ component_code, qty, waste_pct })

test('a batch costs its materials with their waste, its labour, and overhead on both', () => {
  const bom = { output_qty: 10, labor_minutes: 90, overhead_pct: 10 }
  const prices: Record<string, number> = { OAK: 12.5 }
  const lines = [line('OAK', 2, 5), line('GONE', 3), line('', 4)]
  expect(bomCost(bom, lines, code => prices[code] ?? 0, 40)).toEqual({
    ...{ material: 26.25, labor: 60, overhead: 8.63, total: 94.88, unit: 9.488 },
  })
  expect(requiredQty(line('OAK', 3, 10), 2, 5)).toBe(8.25)
})

const good = { product_code: 'TABLE', output_qty: 1, labor_minutes: '', overhead_pct: 500 }
// Each row changes the good bill just enough for one fault. The first sits on the limits, 500%
// overhead and 100% waste, and must pass.
test.each([
  [null, {}, [line('OAK', 1, 100), line(' ', 0)]],
  ['product_required', { product_code: ' ' }, []],
  ['bom_output', { output_qty: 0 }, []],
  ['bad_cost', { overhead_pct: 500.01 }, []],
  ['bom_empty', {}, [line('', 1)]],
  ['bad_component', {}, [line('OAK', 1, -1)]],
  ['bom_self', {}, [line('TABLE', 1)]],
  ['bom_twice', {}, [line('OAK', 1), line('OAK', 2)]],
])('%s', (fault, changes, lines) => {
  expect(validateBom({ ...good, ...changes }, lines)).toBe(fault)
})
