/*
 * Pins how stored staff permissions become views, approvals and branches, and how the navigation
 * follows from them. The cases cover broken and older records as well as current ones, since a
 * wrong reading would open or close views for staff.
 */
import { expect, test } from 'vitest'
import { cleanIdList, parseStaffPermissions, roleAccess } from './permissions'
import { ALL_VIEWS, NAV_GROUPS, NAV_VIEWS, navGroupLeaves } from './views'

test('every view is open to everybody or can be granted', () => {
  // Sets ignore order and duplicates, so this fails only when a view is missing on one side, such
  // as one added to the navigation that nobody could be granted.
  expect(new Set(['hub', 'requests', ...ALL_VIEWS])).toEqual(new Set(NAV_VIEWS.map(view => view.key)))
})

test.each([
  ['broken text grants nothing', '{views:', []],
  ['a first-version CRM user keeps what CRM held then', { views: ['crm'] }, ['sales', 'crm', 'marketing']],
  ['the version as text is no version', { ver: '2', views: ['cost_centers'] }, ['cost_centers', 'projects']],
  ['the current version is taken as it is', JSON.stringify({ ver: 2, views: ['crm'] }), ['crm']],
  ['views that nobody knows fall away', { ver: 2, views: ['hub', 'root', 'mobile_devices'] }, ['mobile_devices']],
])('%s', (_, stored, views) => {
  // Records without the number 2 as version are widened: crm alone becomes sales, crm and
  // marketing. The text '2' does not count, so cost_centers still gains projects.
  expect(parseStaffPermissions(stored).views).toEqual(views)
})

test('a staff member without a record gets the common views, no approvals, and no right by accident', () => {
  expect(roleAccess({ isOwner: false, isAdmin: false, staff: {} })).toEqual({
    views: ['hub', 'requests'],
    approvals: [],
    grants: [],
    branches: [],
  })
})

test('branch ids: only texts, each once, at most a hundred', () => {
  const ids = Array.from({ length: 150 }, (_, index) => `b${index}`)
  // The number, the empty text and the 65-character id are dropped, and the repeated b1 is kept
  // once.
  expect(cleanIdList(['b1', 'b1', 7, '', 'x'.repeat(65)])).toEqual(['b1'])
  expect(cleanIdList(ids)).toEqual(ids.slice(0, 100))
})

test('who may only see expenses reaches them through the journal', () => {
  const leaves = Object.fromEntries(NAV_GROUPS.map(group => [group.key, navGroupLeaves(group, ['expenses'])]))
  // Expenses has no leaf of its own in the finance group; the right to it shows journal there and
  // nothing under treasury.
  expect(leaves.navgrp_finance).toEqual(['journal'])
  expect(leaves.navgrp_treasury).toEqual([])
})
