import { expect, test } from 'vitest'
import { quickLinks } from '../../foundation/access/quickLinks'
import type { LeafKey } from '../../foundation/access/tabs'
import { ALL_VIEWS, BASE_VIEWS } from '../../foundation/access/views'
import {
  actionsOf,
  dedupeQuickActions,
  defaultQuickFavourites,
  foldArabicQuery,
  readIdList,
  searchQuickActions,
  visibleDepartments,
  withRecent,
} from './quickAccess'
import { QUICK_ACTION_CATALOGUE } from './quickActions'

const everything = [...BASE_VIEWS, ...ALL_VIEWS]
const found = (query: string) => searchQuickActions(QUICK_ACTION_CATALOGUE, query).map(action => action.id)

test('the first favourites take one of each department', () => {
  expect(defaultQuickFavourites(everything)).toEqual([
    's_inv',
    'c_fu',
    'p_inv',
    'i_low',
    'f_exp',
    'h_att',
    'r_new',
    'x_sales',
  ])
})

test('an employee without any granted view still files and follows requests', () => {
  expect(visibleDepartments(BASE_VIEWS).map(department => department.id)).toEqual(['hr', 'requests', 'shared'])
  const favourites = actionsOf(defaultQuickFavourites(BASE_VIEWS), BASE_VIEWS)
  expect(dedupeQuickActions(favourites).map(action => action.id)).toEqual(['h_leave', 'r_new', 'h_appr', 'r_mine'])
})

test.each([
  ['as it is written', 'فاتورة مبيعات جديدة'],
  ['with ه for ة', 'فاتوره مبيعات جديده'],
  ['with marks and tatweel', 'فاتُورة مبيـعات'],
  ['by its hint, without the hamza', 'افتح نموذج'],
  ['in English, any case', 'NEW SALES'],
])('an action is found %s', (_, query) => {
  expect(found(query)).toContain('s_inv')
})

test.each([
  ['دفع الرواتب', 'h_pay'],
  ['صرف الرواتب', 'h_pay'],
  ['المستخدمين', 'g_perm'],
])('an everyday word finds its action: %s', (query, id) => {
  expect(found(query)).toContain(id)
})

test('a search of nothing but marks lists everything', () => {
  expect(foldArabicQuery('ـًٌ')).toBe('')
  expect(found('ـًٌ')).toHaveLength(68)
})

test('the last six actions are kept, each once', () => {
  const recent = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'b'].reduce<string[]>(withRecent, [])
  expect(recent).toEqual(['b', 'g', 'f', 'e', 'd', 'c'])
})

test('a damaged store counts as none', () => {
  const storage = (text: string) => ({ getItem: () => text })
  expect(readIdList(storage('{"a":1}'), 'k')).toBeNull()
  expect(readIdList(storage('[1,"s_inv"'), 'k')).toBeNull()
  expect(readIdList(storage('[1,"s_inv"]'), 'k')).toEqual(['s_inv'])
  expect(readIdList(null, 'k')).toBeNull()
})

test('who may only see expenses has no cashbox', () => {
  const cashbox = quickLinks('journal', ['expenses']).find(link => link.key === 'cashbox')
  expect(cashbox?.locked).toBe(true)
})

test('links behind a view that somebody lacks are locked', () => {
  const locked = (leaf: LeafKey, views: string[]) =>
    quickLinks(leaf, views).flatMap(link => (link.locked ? [link.key] : []))
  expect(locked('warehouses', ['inventory'])).toHaveLength(8)
  expect(locked('warehouses', ['scm'])).toEqual([])
  expect(locked('inventory', ['inventory'])).toEqual(['stock', 'reorder', 'abc'])
})

test.each([
  ['a return for who sells, but not for who only lists invoices', 's_note', ['sales', 'invoices'], ['invoices']],
  ['the backup for administrators, not for all who see the settings', 'g_bak', ['settings', 'admin'], ['settings']],
  ['approvals of management for who manages, though all may open them', 'g_appr', ['settings'], ['sales']],
])('quick access offers %s', (_, id, offered, locked) => {
  const isLocked = (rights: string[]) => actionsOf([id], [...BASE_VIEWS, ...rights]).length === 0
  expect([isLocked(offered), isLocked(locked)]).toEqual([false, true])
})
