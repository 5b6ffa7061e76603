import { afterEach, expect, test } from 'vitest'
import { beginWork, holdRows, releaseRows } from './formWork'

const source = {}
afterEach(() => releaseRows(source))

const began = { id: 'p', name: 'Sara', limit: 100, exit: null, lines: [{ code: 'A', qty: 1 }], updated_by: 'Omar' }

test.each([
  ['nothing was touched', {}, { ...began, exit: '' }, {}],
  ['a list is the same in another order of its keys', {}, { ...began, lines: [{ qty: 1, code: 'A' }] }, {}],
  ['a colleague’s field isn’t put back', { exit: '2026-05-01' }, { ...began, name: 'Sara Ali' }, { name: 'Sara Ali' }],
  [
    'a form that follows the page puts one back on purpose',
    { exit: '2026-05-01', limit: 50 },
    { exit: '2026-05-01', limit: 100 },
    { limit: 100 },
  ],
  ['a form that is saved unchanged puts nothing back', { exit: '2026-05-01', limit: 50 }, began, {}],
  [
    'nor does one that signs each time',
    { exit: '2026-05-01', limit: 50 },
    { ...began, updated_by: 'Huda' },
    { updated_by: 'Huda' },
  ],
  [
    'a form of one field says what it says',
    { limit: 50 },
    { limit: 100, updated_by: 'Huda' },
    { limit: 100, updated_by: 'Huda' },
  ],
  [
    'also for whoever had signed it last',
    { limit: 50, updated_by: 'Huda' },
    { limit: 100, updated_by: 'Omar' },
    { limit: 100, updated_by: 'Omar' },
  ],
  ['and without a signature', { limit: 50 }, { limit: 100 }, { limit: 100 }],
])('%s', (_, theirs, sent, changes) => {
  let rows = [began]
  holdRows(source, () => rows)
  const form = beginWork()
  rows = [{ ...began, ...theirs } as typeof began]
  expect(form.changesOf(source, 'p', sent)?.changes).toEqual(changes)
})

test('a record that the page holds nowhere else is compared with what its form was opened for', () => {
  holdRows(source, () => [])
  const form = beginWork({ row: began })
  expect(form.changesOf(source, 'p', { ...began, limit: 5 })?.changes).toEqual({ limit: 5 })
})
