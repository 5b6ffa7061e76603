/*
 * Tests the whole guide screen as a user works it: searching, folding, opening services, and
 * sending wishes to the request form. `go` is a spy, so navigation is checked by its arguments,
 * and the test ids tell which cards and chips are shown.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { ALL_VIEWS, BASE_VIEWS } from '../../foundation/access/views'
import { onToast } from '../../foundation/kit/notices/toasts'
import type { Lang } from '../../foundation/text/language'
import { UserGuideScreen } from './UserGuideScreen'

const EVERYTHING = [...BASE_VIEWS, ...ALL_VIEWS]

/**
 * Returns the spy for `go`, so that a test can check where a click leads. Without `views` the user
 * may open everything.
 */
function open({ views = EVERYTHING, company = '', lang = 'en' as Lang } = {}) {
  const go = vi.fn()
  show(<UserGuideScreen go={go} allowedViews={views} company={company} />, lang)
  return go
}

/**
 * The ids of the listed departments, in their order on the screen. `queryAll` gives an empty list
 * where `getAll` would throw, which the search for "scrap" relies on.
 */
const listed = () =>
  screen.queryAllByTestId(/^guide-dept-/).map(({ dataset }) => dataset.testid?.replace('guide-dept-', ''))
const isOpen = (id: string) => field(`guide-head-${id}`).getAttribute('aria-expanded') === 'true'

test.each([
  ['  PAYROLL ', ['hr', 'reports']],
  ['Payslips', ['hr']],
  ['قسائم الرواتب', ['hr']],
  ['فاتوره', ['finance', 'sales', 'settings']],
  ['scrap', []],
])('a search for "%s" reads titles, summaries and services, no steps', (query, found) => {
  open()
  type('guide-search', query)
  expect(listed()).toEqual(found)
  // The notice has to appear exactly when the list is empty, so both directions are checked.
  expect(screen.queryByText(/No results/) !== null).toBe(listed().length === 0)
})

test('all departments are listed, whatever the user may open', () => {
  open({ views: [] })
  expect(listed()).toHaveLength(19)
})

test('a search unfolds what it finds and leaves the others as the user had them', () => {
  open()
  click('guide-head-sales')
  click('guide-head-crm')
  type('guide-search', 's')
  expect(isOpen('sales') && isOpen('crm') && isOpen('hr')).toBe(true)
  // Has no visible effect yet, since a search keeps its finds open. It does take `crm` out of the
  // unfolded ones, which the cleared search then shows; `hr` was open only through the search.
  click('guide-head-crm')
  expect(isOpen('crm')).toBe(true)
  type('guide-search', '')
  expect([isOpen('sales'), isOpen('crm'), isOpen('hr')]).toEqual([true, false, false])
})

test('services open at their place, and locked ones only say so', () => {
  const told = vi.fn()
  const stop = onToast(told)
  const go = open({ views: ['hub', 'requests', 'ecom', 'fixed_assets'] })
  for (const id of ['finance', 'sales', 'assets', 'ecom', 'pos']) click(`guide-head-${id}`)

  // Neither `journal` nor `sales` is among the allowed views, so both clicks end in a toast.
  for (const locked of ['journal-journal-cashbox', 'sales-sales-dashboard']) click(`guide-service-${locked}`)
  expect(told).toHaveBeenCalledTimes(2)
  expect(go).not.toHaveBeenCalled()

  // Leads to the view `journal` as well, but from the entry `fixed_assets`, which this user has.
  click('guide-service-fixed_assets-journal-fixed_assets')
  expect(go).toHaveBeenLastCalledWith('journal', { tab: 'fixed_assets' })
  click('guide-service-fixed_assets-requests-maintenance')
  expect(go).toHaveBeenLastCalledWith('requests', { newType: 'maintenance' })
  click('guide-service-ecom-ecom-overview')
  expect(go).toHaveBeenLastCalledWith('ecom', { tab: 'overview' })
  // The button of a department passes its view on without looking at the rights: `pos` isn't among
  // them.
  click('guide-open-pos')
  expect(go).toHaveBeenLastCalledWith('pos')
  stop()
})

test('a service that stands in two places of the sidebar is offered once, where the user may open it', () => {
  open({ views: ['ecom_fin'] })
  click('guide-head-ecom')
  const shown = screen.getAllByText('Finance & settlements')
  // Of the two places, the one whose entry the user has is kept.
  expect(shown.map(({ dataset }) => dataset.testid)).toEqual(['guide-service-ecom_fin-ecom_fin-main'])
})

test('a wish fills in the request, which stays as it is until the next one', () => {
  open()
  click('guide-head-sales')
  click('guide-add-sales')
  expect([field('service-request-title').value, field('service-request-kind').value]).toEqual([
    'Addition in Sales',
    'new_service',
  ])
  click('guide-tab-more')
  click('guide-ask-integration')
  expect(field('service-request-kind').value).toBe('integration')
  // Leaving the tab unmounts the form. The title that is back afterwards comes from the wish that
  // the screen still holds.
  click('guide-tab-support')
  click('guide-request')
  expect(field('service-request-title').value).toMatch(/^Integration with/)
})

test.each([
  ['en', '', 'Question from a customer about the system'],
  ['ar', 'شركة النور', 'استفسار من شركة النور حول النظام'],
] as const)('the support hears in %s who asks', (lang, company, question) => {
  open({ lang, company })
  click('guide-tab-support')
  // `searchParams` decodes the address, so the sentence can be compared as plain text.
  expect(new URL(screen.getByTestId<HTMLAnchorElement>('guide-whatsapp').href).searchParams.get('text')).toBe(question)
})
