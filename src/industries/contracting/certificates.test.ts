import { expect, test } from 'vitest'
import type { BoqItem, ProgressCertificate } from '../../foundation/backend/schema'
import {
  certificateLines,
  certificateTotals,
  certifiedPct,
  nextCertificateNo,
  remainingQty,
  validateCertificate,
} from './certificates'

const item = (id: string, qty: number, unit_price: number) =>
  ({ id, code: id.toUpperCase(), description: id, unit: '', qty, unit_price }) as BoqItem
const walls = item('walls', 100, 10)
const claim = (id: string, this_qty: number, status: ProgressCertificate['status'] = 'approved', more = {}) =>
  ({
    ...{ id, project_id: 'p', no: 1, status, retention_pct: 10, advance_recovery: 0 },
    lines: certificateLines([walls], { walls: this_qty }),
    ...more,
  }) as ProgressCertificate

test.each([
  [1000, 10, 200, { gross: 1000, vat: 150, retention: 100, net: 850 }],
  [0.1, 0, 0, { gross: 0.1, vat: 0.02, retention: 0, net: 0.12 }],
  [1.005, 50, '', { gross: 1.01, vat: 0.15, retention: 0.51, net: 0.65 }],
  [1000, 10, 1200, { gross: 1000, vat: 150, retention: 100, net: -150 }],
])('work of %d less %s%% and an advance of %s', (unit_price, retention, advance, totals) => {
  expect(certificateTotals([{ this_qty: 1, unit_price }], retention, advance)).toEqual(totals)
})

test('approved and paid certificates claim their part, drafts and the one that is edited don’t', () => {
  const others = [claim('a', 40), claim('b', 30, 'draft'), claim('c', 5.5, 'paid'), claim('d', 9, 'cancelled')]
  expect(remainingQty(walls, others)).toBe(54.5)
  expect(remainingQty(walls, others, 'a')).toBe(94.5)
  expect(remainingQty(walls, [claim('a', 120)])).toBe(0)
})

test.each([
  ['all that is left', claim('new', 40), null],
  ['a little more', claim('new', 40.001), { error: 'exceeds_boq', code: 'WALLS' }],
  ['its own part again', claim('old', 100), null],
  ['nothing', claim('new', 0), { error: 'empty' }],
  ['with all of it retained', claim('new', 1, 'draft', { retention_pct: 100 }), null],
  ['with more retained', claim('new', 1, 'draft', { retention_pct: 100.5 }), { error: 'bad_retention' }],
  ['with a negative advance', claim('new', 1, 'draft', { advance_recovery: -1 }), { error: 'bad_advance' }],
  ['less than its advance', claim('new', 1, 'draft', { advance_recovery: 11 }), { error: 'net_negative' }],
  [
    'an item that was deleted',
    claim('new', 1, 'draft', { lines: [{ boq_id: 'x', code: 'X', this_qty: 1 }] }),
    { error: 'unknown_item', code: 'X' },
  ],
])('a certificate claims %s', (_, certificate, fault) => {
  expect(validateCertificate(certificate, [walls], [claim('old', 60)])).toEqual(fault)
})

test('only what was done makes a line, in the order of the contract', () => {
  const lines = certificateLines([walls, item('doors', 3, 9), item('roof', 1, 9), item('paint', 1, 9)], {
    ...{ paint: '0.12345', doors: 0, roof: '', walls: '-2' },
  })
  expect(lines.map(({ boq_id, this_qty, unit }) => [boq_id, this_qty, unit])).toEqual([['paint', 0.123, null]])
})

test('numbers go on from the highest; progress isn’t capped', () => {
  expect(nextCertificateNo([])).toBe(1)
  expect(nextCertificateNo([1, 5, 2].map(no => claim('a', 1, 'draft', { no })))).toBe(6)
  expect([certifiedPct({ certified: 250, contract: 1000 }), certifiedPct({ certified: 15, contract: 10 })]).toEqual([
    25, 150,
  ])
  expect(certifiedPct({ certified: 5, contract: 0 })).toBe(0)
})
