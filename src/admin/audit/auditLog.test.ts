/*
 * Checks the audit log's plain functions without a page or a server: the days a period covers, the
 * text of an edit, and the words for values and columns. Where Arabic and Latin text meet, the
 * expected strings contain invisible direction marks, written as escapes or stripped before
 * comparing.
 */
import { expect, test } from 'vitest'
import { auditChangesText } from './auditChanges'
import { auditPeriodRange } from './auditSearch'
import { fieldName, valueInWords } from './auditWords'

// Both ends count, so seven days reach back six: from 5 March to 27 February, or to the 28th in a
// leap year.
test.each([
  ['7', '2026-03-05', '2026-02-27'],
  ['7', '2024-03-05', '2024-02-28'], // over a leap day
  ['30', '2026-03-05', '2026-02-04'],
  ['month', '2026-03-05', '2026-03-01'],
  ['today', '2026-03-05', '2026-03-05'],
])('the period %s that ends on %s begins on %s', (period, today, from) => {
  expect(auditPeriodRange(period, today)).toEqual({ from, to: today })
})

// An empty string means no limit on that side, and `auditQuestion` turns it into null. For "all"
// the dates passed along are ignored.
test('a custom range is open where nothing was entered, and all of them on both ends', () => {
  expect(auditPeriodRange('custom', '2026-03-05', { from: '2026-01-01' })).toEqual({ from: '2026-01-01', to: '' })
  expect(auditPeriodRange('all', '2026-03-05', { from: '2026-01-01' })).toEqual({ from: '', to: '' })
})

// A value is cut after 40 characters: the 14 of `{"warehouse":"` leave room for 26 of the 50 x's.
// Null becomes empty text, hence the two spaces after "name:".
test('an edit tells each field from what to what', () => {
  const entry = {
    action: 'UPDATE' as const,
    changed_fields: ['price', 'name', 'limits'],
    old_values: { price: 10, name: null, limits: { a: 1 } },
    new_values: { price: 12, name: 'Rice', limits: { warehouse: 'x'.repeat(50) } },
  }
  expect(auditChangesText(entry)).toBe(
    `price: 10 → 12 | name:  → Rice | limits: {"a":1} → {"warehouse":"${'x'.repeat(26)}…`,
  )
  // One Arabic text among the three keeps the arrow pointing right, with marks that hold the
  // values in order; two or more turn it to the left.
  expect(auditChangesText({ ...entry, changed_fields: ['price'] }, () => 'السعر')).toBe('السعر: \u200e10 → 12\u200e')
  const renamed = { ...entry, changed_fields: ['name'], old_values: { name: 'رز' }, new_values: { name: 'أرز' } }
  expect(auditChangesText(renamed).replaceAll('\u200f', '')).toBe('name: رز ← أرز')
  const translated = { ...entry, changed_fields: ['name'], old_values: { name: 'رز' }, new_values: { name: '12' } }
  expect(auditChangesText(translated)).toBe('name: رز\u200e → 12')
  const side = { changed_fields: ['normal_side'], old_values: { normal_side: 'dr' }, new_values: { normal_side: 'cr' } }
  expect(auditChangesText({ ...entry, ...side }, undefined, 'ar').replaceAll('\u200f', '')).toBe(
    'normal_side: مدين ← دائن',
  )
  // The action decides alone: the entry still lists changed fields, yet gives no text.
  expect(auditChangesText({ ...entry, action: 'DELETE' })).toBe('')
})

// Given rights come first, then taken ones, then branches, which are compared as a whole and not
// named. A list missing on one side, as `branches` is in the old values, counts as empty.
test('a change of rights tells which were given and which were taken', () => {
  const entry = {
    action: 'UPDATE' as const,
    changed_fields: ['permissions'],
    old_values: { permissions: { ver: 2, views: ['contracting', 'projects', 'crm'], approvals: [] } },
    new_values: {
      permissions: { ver: 2, views: ['contracting', 'projects'], approvals: ['finance'], branches: ['b'] },
    },
  }
  expect(auditChangesText(entry)).toBe('permissions: + Finance & purchase requests, − Customers (CRM), ± Branches')
})

// A moment with an offset moves to Riyadh time, three hours ahead of UTC, so 21:30 falls on the
// next day; one without an offset is only shortened. "constructor" looks like a code, and would
// find an inherited member if the lookup didn't insist on own keys.
test.each([
  ['pending_dept', 'بانتظار القسم', 'pending dept'],
  [true, 'نعم', 'yes'],
  ['2026-12-24T21:30:00+00:00', '2026-12-25 00:30', '2026-12-25 00:30'],
  ['2026-12-24T18:51:00', '2026-12-24 18:51', '2026-12-24 18:51'],
  ['Open Sesame', 'Open Sesame', 'Open Sesame'],
  ['constructor', 'constructor', 'constructor'],
  [null, '', ''],
])('the value %j is said in words', (value, ar, en) => {
  expect([valueInWords(value, 'ar'), valueInWords(value, 'en')]).toEqual([ar, en])
})

// `unknown` hands the text back unchanged, which is how `fieldName` learns that the dictionaries
// have no entry and turns to its own words.
test('a column has a name in both languages, whether a dictionary knows it or not', () => {
  const unknown = (text: string) => text
  expect([fieldName('late_minutes', 'ar', unknown), fieldName('late_minutes', 'en', unknown)]).toEqual([
    ...['دقائق التأخير', 'Late minutes'],
  ])
  expect(fieldName('city', 'ar', unknown)).toBe('المدينة')
})
