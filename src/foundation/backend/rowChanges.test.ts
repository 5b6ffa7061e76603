import { expect, test } from 'vitest'
import { keepHeldRows, withChangedRows } from './rowChanges'

const row = (id: string, day: string | null, extra: object = {}) => ({ id, day, ...extra })
const held = [row('c', null), row('b', '2026-02-01', { map: { a: 1 } }), row('a', '2026-01-01')]

test('rows read again keep their identity when nothing in them changed', () => {
  expect(keepHeldRows(held, structuredClone(held))).toBe(held)

  const read = structuredClone(held)
  Object.assign(read[1], { map: { a: 2 } })
  const rows = keepHeldRows(held, read)
  expect(rows).toEqual(read)
  expect(rows.map((one, place) => one === held[place])).toEqual([true, false, true])
  expect(keepHeldRows(held, read.slice(0, 2))).toHaveLength(2)
})

test.each([
  ['a new row goes to its place', false, [row('d', '2026-01-15')], ['c', 'b', 'd', 'a']],
  ['a row that moved does too', false, [row('a', '2026-03-01')], ['c', 'a', 'b']],
  [
    'rows without a value come last when the order ascends',
    true,
    [row('d', null), row('e', '2020-01-01')],
    'e a b d c'.split(' '),
  ],
])('%s', (_, ascending, changed, ids) => {
  const before = ascending ? held.toReversed() : held
  const rows = withChangedRows(before, changed, { orderBy: 'day', ascending })
  expect(rows.map(({ id }) => id)).toEqual(ids)
})

test('what is told once more changes nothing', () => {
  expect(withChangedRows(held, structuredClone(held), { orderBy: 'day', ascending: false })).toBe(held)
})
