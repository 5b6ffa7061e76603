/*
 * Checks what a printed table derives from its columns and rows: which columns are money, which
 * get a sum, which way the paper lies and whether rows are numbered.
 */
import { expect, test } from 'vitest'
import { tableSpec } from './printTable'

const column = (key: string, more: object = {}) => ({ key, label: key, ...more })

// Blank cells are ignored when the kind is found, but a single typed '2' makes the column text.
// Sums depend on the key, in either case of letters: `TotalDue` matches, `price` doesn't.
test.each([
  ['numbers and gaps', 'TotalDue', [1, 2, ''], {}, 'money', 'sum'],
  ['a typed number', 'total', [1, '2'], {}, 'text', undefined],
  ['nothing', 'total', ['', null], {}, 'text', undefined],
  ['a price, which nobody sums', 'price', [1], {}, 'money', undefined],
  ['an amount that isn’t to be summed', 'amount', [1], { total: false }, 'money', undefined],
])('a column of %s', (_, key, values, more, type, total) => {
  const { sections = [] } = tableSpec(
    'T',
    [column(key, more)],
    values.map(value => ({ [key]: value })),
    'rtl',
  )
  expect(sections[0].columns?.[0]).toEqual({ key, label: key, type, ...(total && { total }) })
})

// Paper turns at the seventh column. Row numbers need both more than one row and more than two
// columns, so the last two cases each miss one condition.
test.each([
  [6, 2, 'portrait', true],
  [7, 1, 'landscape', false],
  [2, 5, 'portrait', false],
])('%d columns of %d rows lie %s', (columns, rows, orientation, index) => {
  const keys = Array.from({ length: columns }, (_, at) => column(`c${at}`))
  const spec = tableSpec('T', keys, Array(rows).fill({}), 'ltr', null, { subtitle: 'S' })
  expect(spec).toMatchObject({ orientation, lang: 'en', subtitle: 'S', sections: [{ index }] })
})
