/*
 * Checks the pure functions behind drafts and statuses, without rendering or a server. Drafts are
 * made by newDraft and newLine as on the phone, then passed to requestBody or withStockItem. The
 * status cases run one row through stepsOf, isIn and statusOf together, so the three have to
 * agree.
 */
import { expect, test } from 'vitest'
import { newDraft, newLine, requestBody, typedFigure, withStockItem } from './requestDraft'
import { isIn, type MyRequestRow, statusOf, stepsOf } from './requestStatus'

test('a vehicle takes places where a leave has dates, and an amount that nobody typed stays out', () => {
  const trip = newDraft('vehicle')
  // Set in fields, not on the draft itself: requestBody spreads the fields last, so the place
  // replaces the date of the same name.
  trip.fields.from = 'الرياض'
  expect(requestBody('vehicle', trip)).toMatchObject({ from: 'الرياض', to: '', trip_date: trip.from })
  const leave = newDraft('leave')
  const unsaid = { kind: 'annual', from: leave.from, to: leave.to, amount: undefined, lines: [] }
  expect(requestBody('leave', leave)).toMatchObject(unsaid)
  // A typed zero is an amount and is sent; only empty text becomes undefined.
  expect(requestBody('advance', { ...newDraft('advance'), amount: '0' })).toMatchObject({ amount: 0 })
})

// A comma at the end counts as the decimal point, one between digits as a thousands mark. Minus
// signs and currency text fall away.
test.each([
  ['150٫5', '150.5'],
  ['150,', '150.'],
  ['1,500.75', '1500.75'],
  ['-٥ ر.س', '5'],
])('%s on a keypad is %s', (typed, figure) => {
  expect(typedFigure(typed)).toBe(figure)
})

test('prices are sent only of what is to be bought', () => {
  const draft = {
    ...newDraft('pantry'),
    lines: [newLine({ description: ' شاي ', qty: '', est_price: '3.5' }), newLine()],
  }
  // The name is trimmed, an empty quantity becomes 0, and the blank second line is gone, as the
  // array must match in length.
  expect(requestBody('pantry', draft)).toMatchObject({ lines: [{ description: 'شاي', qty: 0 }] })
  expect(requestBody('purchase_request', draft)).toMatchObject({ lines: [{ est_price: 3.5 }] })
})

test('an item of the stock stands there once, in place of the empty line', () => {
  const cement = { code: 'C-1', name: 'إسمنت', uom: 'كيس' }
  const once = withStockItem([newLine()], cement)
  expect(once).toMatchObject([{ code: 'C-1', description: 'إسمنت', qty: '1' }])
  // toBe asks for the very same array, so a repeated pick changes nothing.
  expect(withStockItem(once, cement)).toBe(once)
})

// Each case holds the row's values, the expected steps and the one filter besides 'all' that lets
// it through. 'toString' is a name that plain objects inherit, so it shows that only own keys
// count as statuses.
test.each<[Partial<MyRequestRow>, string[], string]>([
  [{ status: 'pending_dept' }, ['done', 'current', 'ahead'], 'open'],
  [{ status: 'dept_approved' }, ['done', 'done', 'current'], 'open'],
  [{ status: 'settled' }, ['done', 'done', 'done'], 'ok'],
  [{ status: 'rejected' }, ['done', 'failed', 'ahead'], 'no'],
  [{ status: 'rejected', dept_by: 'Omar' }, ['done', 'done', 'failed'], 'no'],
  [{ status: 'cancelled' }, ['done', 'ahead', 'ahead'], 'no'],
  [{ status: 'toString' }, ['done', 'ahead', 'ahead'], 'all'],
])('%j stands at %j', (values, steps, group) => {
  const row = values as MyRequestRow
  expect(stepsOf(row).map(({ step }) => step)).toEqual(steps)
  expect((['open', 'ok', 'no'] as const).filter(filter => isIn(filter, row))).toEqual(group === 'all' ? [] : [group])
  expect(isIn('all', row)).toBe(true)
  if (group === 'all') expect(statusOf(row.status).label).toBe('toString')
})
