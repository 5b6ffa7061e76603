import { expect, test } from 'vitest'
import { inspectionError, inspectionLines, inspectionSummary } from './inspection'

const line = (ordered: number | string, received: number | string, damaged: number | string = 0) => ({
  ...{ item_code: 'A', name: 'A', ordered, received, damaged },
})

test.each([
  ['all as ordered', [line(10, '10', '')], { hasIssues: false, fillRate: 100 }],
  ['more than ordered', [line(10, 12)], { hasIssues: true, overLines: 1, fillRate: 100, lines: [{ over: 2 }] }],
  ['too few, one broken', [line(10, 8, 1)], { shortLines: 1, fillRate: 70, lines: [{ short: 2, accepted: 7 }] }],
  ['one line of two short', [line(10, 10), line(30, 15)], { shortLines: 1, damagedLines: 0, fillRate: 63 }],
  ['more of one for less of the other', [line(10, 20), line(10, 0)], { fillRate: 50 }],
  ['fractions of a kilogram', [line(0.3, 0.1)], { lines: [{ short: 0.2 }], fillRate: 33 }],
  ['nothing ordered', [], { hasIssues: false, fillRate: 100 }],
])('a delivery with %s', (_, lines, summary) => {
  expect(inspectionSummary(lines)).toMatchObject(summary)
})

test('a full delivery is assumed, also of orders that name their goods otherwise', () => {
  const items = [{ id: '1', item_code: 'A', description: 'Tea', qty: '2', unit_price: 1 }]
  const older = [{ code: 'B', name: 'Cups', qty: 3 }]
  expect([...inspectionLines({ items }), ...inspectionLines({ items: older }), ...inspectionLines({})]).toEqual([
    { item_code: 'A', name: 'Tea', ordered: 2, received: 2, damaged: 0 },
    { item_code: 'B', name: 'Cups', ordered: 3, received: 3, damaged: 0 },
  ])
})

test.each([
  [[], 'no_lines'],
  [[line(1, 1), line(1, '-1')], 'negative'],
  [[line(5, 2, 3)], 'damaged_gt_received'],
  [[line(5, 5, '5')], undefined],
])('what is wrong with an inspection: case %#', (lines, fault) => {
  expect(inspectionError(lines)).toBe(fault)
})
