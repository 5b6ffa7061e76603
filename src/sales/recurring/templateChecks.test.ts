import { expect, test } from 'vitest'
import { needsReview, validateManagedTemplate, validateRecurringTemplate } from './templateChecks'

const line = { qty: '2', unit_price: 10 }
const rent = {
  ...{ title: 'Rent', customer_name: 'Noor', frequency: 'monthly', start_date: '2026-01-31' },
  items: [line],
}

test.each([
  ['nothing', {}, null],
  ['blanks for a name, whatever else is wrong', { title: '  ', items: [], frequency: 'daily' }, 'title'],
  ['no customer', { customer_name: null }, 'customer'],
  ['no line', { items: [] }, 'items'],
  ['a line without a quantity', { items: [line, { ...line, qty: '' }] }, 'lines'],
  ['a price below nothing', { items: [{ ...line, unit_price: -1 }] }, 'lines'],
  ['a start that is no date', { start_date: '31/01/2026' }, 'start'],
  ['an end on the first day', { end_date: '2026-01-31' }, null],
  ['an end before it', { end_date: '2026-01-30' }, 'end'],
  ['an unknown frequency', { frequency: 'daily' }, 'frequency'],
])('%s is found in a template', (_, changes, expected) => {
  expect(validateRecurringTemplate({ ...rent, ...changes })).toBe(expected)
})

test.each([
  ['no end by mistake', { max_runs: '' }, 'needs_end'],
  ['no end on purpose', { open_ended: true }, null],
  ['cash that nobody takes', { open_ended: true, mode: 'auto', payment_method: 'cash' }, 'auto_credit'],
  ['no invoice at all', { max_runs: 0 }, 'max_runs'],
  ['one invoice', { max_runs: 1, mode: 'auto' }, null],
])('%s is found in a managed template', (_, values, expected) => {
  expect(validateManagedTemplate(values)).toBe(expected)
})

test('a template asks for a look after 90 days, unless it has ended', () => {
  const reviewed = { status: 'active', last_reviewed_at: '2026-01-01T22:00:00Z' } as const
  expect(needsReview(reviewed, '2026-04-02')).toBe(false)
  expect(needsReview(reviewed, '2026-04-03')).toBe(true)
  expect(needsReview({ ...reviewed, status: 'stopped' }, '2026-04-03')).toBe(false)
  expect(needsReview({ ...reviewed, last_reviewed_at: null }, '2026-04-03')).toBe(false)
})
