import { expect, test } from 'vitest'
import { salesReturnErrors } from './salesReturnErrors'

const line = (max: number, qty?: string) => ({ max, qty })

test.each([
  ['what is left', [line(3, '3'), line(1, '')], []],
  ['more than is left', [line(3, '4')], ['exceeds']],
  ['less than nothing', [line(3, '-1')], ['negative', 'no_qty']],
  ['each fault once', [line(1, '2'), line(1, '2'), line(1, '-1')], ['exceeds', 'negative']],
  ['no quantity', [line(3), line(1, '0')], ['no_qty']],
  ['an invoice that came back whole', [], ['not_returnable']],
])('a customer brings back %s', (_, lines, errors) => {
  expect(salesReturnErrors(lines)).toEqual(errors)
})
