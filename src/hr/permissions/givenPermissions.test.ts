import { expect, test } from 'vitest'
import { ALL_VIEWS } from '../../foundation/access/views'
import { countViews, givenPermissions, toggled, VIEW_GROUPS } from './givenPermissions'

test.each([
  ['rights of the first version keep the views that were split off', { views: ['crm'] }, ['sales', 'crm', 'marketing']],
  ['later ones gain none', { ver: 2, views: ['crm'] }, ['crm']],
  ['views that are gone fall away', '{"ver": 2, "views": ["gone", "mobile_devices", "hr"]}', ['hr', 'mobile_devices']],
  ['nothing stored', null, []],
])('%s', (_, stored, views) => {
  const given = givenPermissions(stored)
  expect(given).toEqual({ ver: 2, views, approvals: [] })
  // Read again, it is the same.
  expect(givenPermissions(given)).toEqual(given)
})

test.each([
  ['all of a group are taken', ['a', 'b', 'c'], ['a', 'b'], ['c']],
  ['one that is missing completes it', ['c', 'a'], ['a', 'b'], ['c', 'a', 'b']],
  ['the last one leaves nothing', ['a'], ['a'], []],
])('%s', (_, list, keys, expected) => {
  expect(toggled(list, ...keys)).toEqual(expected)
})

test('each view stands in one group, and the mobile app counts as none', () => {
  expect(VIEW_GROUPS.flatMap(({ views }) => views)).toEqual(ALL_VIEWS)
  expect(countViews(givenPermissions({ ver: 2, views: ['mobile_devices', 'hr'] }))).toBe(1)
})
