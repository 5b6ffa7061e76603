import { expect, test } from 'vitest'
import { ALL_VIEWS } from '../../foundation/access/views'
import { sidebarProfile } from './sidebarProfile'
import { navGroupOfView, openInAccordion, sidebarSections } from './sidebarSections'

test.each([
  [
    'supply views bring warehouses and transport',
    ['inventory'],
    { navgrp_scm: ['inventory', 'warehouses', 'logistics'] },
  ],
  ['without the stock register there is no supply section', ['scm'], { navgrp_purchasing: ['scm'] }],
  ['expenses alone show the journal', ['expenses'], { navgrp_finance: ['journal'] }],
  ['no granted view, no section', ['hub', 'requests'], {}],
])('%s', (_, allowed, sections) => {
  expect(Object.fromEntries(sidebarSections(allowed).map(({ key, leaves }) => [key, leaves]))).toEqual(sections)
})

test('the finance views belong where the journal stands, fixed assets to their own section', () => {
  const sections = sidebarSections(ALL_VIEWS)
  expect(navGroupOfView('treasury_bank', sections)?.key).toBe('navgrp_finance')
  expect(navGroupOfView('fixed_assets', sections)?.key).toBe('navgrp_assets')
  expect(navGroupOfView('hub', sections)).toBeUndefined()
})

test('switching the accordion on keeps the current section, else the first open one', () => {
  const open = { sales: false, hr: true, pos: true }
  expect(openInAccordion(open, 'pos')).toEqual({ pos: true })
  expect(openInAccordion(open, 'sales')).toEqual({ hr: true })
})

const manager = { name: 'Sara', job_title: 'General  Manager' }
test.each([
  ['the acting employee', { staff: { name: 'Ali', job_title: 'Cashier' } }, 'Ali'],
  ['an employee with the account’s e-mail', { employees: [manager, { name: 'Omar', email: 'O@x.sa ' }] }, 'Omar'],
  ['the one general manager', { employees: [manager] }, 'Sara'],
  ['nobody in particular, when two bear the title', { employees: [manager, { ...manager, name: 'Huda' }] }, 'Owner'],
])('the profile shows %s', (_, given, name) => {
  const profile = sidebarProfile({
    staff: null,
    employees: [],
    user: { email: 'o@x.sa' },
    ownerLabel: 'Owner',
    ...given,
  })
  expect(profile.name).toBe(name)
})
