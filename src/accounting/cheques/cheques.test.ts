import { expect, test } from 'vitest'
import type { Cheque } from '../../foundation/backend/schema'
import { chequeSummary, chequeUrgency, validateCheque } from './cheques'

const cheque = (changes: Partial<Cheque> = {}) =>
  ({
    ...{ id: 'a', direction: 'in', cheque_no: '100', bank_name: 'Rajhi', party_name: 'Noor', amount: 100.1 },
    ...{ issue_date: '2026-01-01', due_date: '2026-03-01', status: 'pending', ...changes },
  }) as Cheque

test.each([
  ['2026-02-28', 'pending', 'overdue'],
  ['2026-03-01', 'pending', 'due'],
  ['2026-03-02', 'pending', 'soon'],
  ['2026-03-08', 'pending', 'soon'],
  ['2026-03-09', 'pending', 'later'],
  ['2026-02-01', 'deposited', 'deposited'],
  ['2026-02-01', 'bounced', 'closed'],
] as const)('on 1 March a cheque due on %s that is %s counts as %s', (due_date, status, urgency) => {
  expect(chequeUrgency({ due_date, status }, '2026-03-01')).toBe(urgency)
})

test('open cheques count until their money has moved', () => {
  const cheques = [
    cheque(),
    cheque({ amount: 0.2, status: 'deposited' }),
    cheque({ direction: 'out', amount: 7 }),
    cheque({ status: 'cleared' }),
    cheque({ status: 'bounced' }),
  ]
  expect(chequeSummary(cheques, '2026-03-05')).toEqual({ inAmount: 100.3, outAmount: 7, urgentCount: 2, bounced: 1 })
})

test.each<[string | null, object]>([
  [null, { cheque_no: '101' }],
  ['direction', { direction: '' }],
  ['cheque_no', { cheque_no: ' ' }],
  ['party', { party_name: ' ' }],
  ['amount', { amount: '0.004' }],
  ['due', { due_date: '' }],
  ['due_before_issue', { due_date: '2025-12-31' }],
  ['duplicate', { cheque_no: ' 100 ', bank_name: ' RAJHI' }],
  [null, { direction: 'out' }],
  [null, { bank_name: '' }],
  [null, { cheque_no: '100', id: 'itself' }],
])('%s is wrong with a cheque of %o', (fault, changes) => {
  const entered = { ...cheque(), ...changes }
  expect(validateCheque(entered, [cheque()], 'id' in changes ? 'a' : undefined)).toBe(fault)
})
