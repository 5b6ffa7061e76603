/*
 * Tests the sidebar through what a user does: opening sections, following quick links, searching
 * and pressing keys. A small host component keeps the current view in state, so that a click
 * really changes the screen and the next step starts from there. The results are read from the
 * DOM, from what the sidebar leaves in localStorage and from a shared mock that records jumps to a
 * tab. Storage and mock outlive a single test, so both are emptied before each one.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, show } from '../../../tests/screen'
import { ALL_VIEWS, BASE_VIEWS, type ViewKey } from '../../foundation/access/views'
import { onToast } from '../../foundation/kit/notices/toasts'
import { Sidebar } from './Sidebar'

/**
 * Used when a test isn't about access, so that no screen is locked for want of a permitted view.
 */
const everything = [...BASE_VIEWS, ...ALL_VIEWS]
const onQuick = vi.fn()

/** The sidebar of an app that goes wherever it leads. */
function App({ allowed = everything }: { allowed?: ViewKey[] }) {
  // Has to be real state: a sidebar with a fixed view would never mark another section as current,
  // and a second click on the same entry couldn't unfold its links.
  const [view, setView] = useState<ViewKey>('hub')
  return (
    <Sidebar
      view={view}
      setView={setView}
      open={false}
      setOpen={() => {}}
      logo=""
      allowedViews={allowed}
      collapsed={false}
      onQuick={(target, hint) => {
        // Recorded with view and hint, but only the view is acted on, so the tab can be checked
        // nowhere but in the mock.
        onQuick(target, hint)
        setView(target)
      }}
      profile={{ name: 'Sara', title: '' }}
    />
  )
}

/**
 * Opens the section only if the entry isn't on the page yet. The header is a toggle, so clicking
 * it while the section is open would fold the entry away just before it is needed.
 */
const openLeaf = (section: string, leaf: string) => {
  if (!screen.queryByTestId(`sidebar-leaf-${leaf}`)) click(`sidebar-section-navgrp_${section}`)
  click(`sidebar-leaf-${leaf}`)
}
/**
 * Gives null when nothing has been written, which keeps "never stored" apart from an empty object.
 */
const stored = () => JSON.parse(localStorage.getItem('navo_nav_open') ?? 'null')
/**
 * The header is the first button inside the marked section, so its test id names the section even
 * when entries are unfolded below it.
 */
const current = () => screen.getByTestId('sidebar-current-section').querySelector('button')?.dataset.testid

beforeEach(() => {
  localStorage.clear()
  onQuick.mockClear()
})

test('one section is open at a time, until the user wants several', () => {
  render(<App />)
  // The state is already written after the first render, as an empty object and not as null.
  expect(stored()).toEqual({})
  openLeaf('sales', 'invoices')
  expect(stored()).toEqual({ navgrp_sales: true })
  click('sidebar-accordion-toggle')
  expect(localStorage.getItem('navo_nav_accordion')).toBe('false')
  click('sidebar-section-navgrp_hr')
  expect(stored()).toEqual({ navgrp_sales: true, navgrp_hr: true })
  // Going back to one at a time drops hr and keeps sales, the section of the open invoices screen,
  // although hr was opened last.
  click('sidebar-accordion-toggle')
  expect(stored()).toEqual({ navgrp_sales: true })
})

test('the purchasing screens belong to the section that led there', () => {
  render(<App />)
  openLeaf('scm', 'inventory')
  click('sidebar-quick-toggle-inventory')
  click('sidebar-quick-inventory-stock')
  expect(onQuick).toHaveBeenLastCalledWith('scm', { tab: 'stock' })
  expect(current()).toBe('sidebar-section-navgrp_scm')

  // One click on this entry leads to the scm view with a tab, without a quick link in between, and
  // the section stays the one it was clicked in.
  openLeaf('scm', 'logistics')
  expect(onQuick).toHaveBeenLastCalledWith('scm', { tab: 'shipments' })
  expect(current()).toBe('sidebar-section-navgrp_scm')

  click('sidebar-leaf-hub')
  openLeaf('purchasing', 'scm')
  expect(current()).toBe('sidebar-section-navgrp_purchasing')
})

test('the entry of the open screen unfolds its quick links, and a locked one only says so', () => {
  // Listens to the toasts, since a locked link shows its answer there and nowhere in the sidebar.
  const told = vi.fn()
  const stop = onToast(told)
  render(<App allowed={['hub', 'requests', 'sales']} />)
  openLeaf('sales', 'sales')
  expect(screen.queryByTestId('sidebar-quick-sales')).toBeNull()
  // The first click went to the screen and left the links folded; this second one, on the screen
  // already open, unfolds them.
  click('sidebar-leaf-sales')
  click('sidebar-quick-sales-pos')
  expect(told).toHaveBeenCalledOnce()
  expect(onQuick).not.toHaveBeenCalled()
  click('sidebar-quick-sales-quotes')
  expect(onQuick).toHaveBeenCalledWith('sales', { tab: 'quotes' })
  stop()
})

test('a screen that was searched for opens, and the sections return', () => {
  render(<App />)
  // The blanks around the query and its capitals hold the search to overlooking both.
  fireEvent.change(screen.getByTestId('sidebar-search'), { target: { value: ' NAV_REP ' } })
  expect(screen.queryByTestId('sidebar-sections')).toBeNull()
  click('sidebar-leaf-reports')
  expect(current()).toBe('sidebar-section-navgrp_reports')
})

test('a tab that was searched for stands under its screen, without the others', () => {
  render(<App />)
  fireEvent.change(screen.getByTestId('sidebar-search'), { target: { value: 'مسير' } })
  // The screen itself isn't named by the query, so its entry lists the matching tab alone and not
  // its other links.
  expect(screen.getByTestId('sidebar-search-results').querySelectorAll('li')).toHaveLength(1)
  click('sidebar-quick-hr-payroll')
  expect(onQuick).toHaveBeenCalledWith('hr', { tab: 'payroll' })
  expect(screen.queryByTestId('sidebar-search-results')).toBeNull()
})

test('a screen is found by its name before tabs that speak of it', () => {
  show(<App />)
  const box = screen.getByTestId('sidebar-search')
  fireEvent.change(box, { target: { value: 'projects' } })
  fireEvent.keyDown(box, { key: 'Enter' })
  expect(current()).toBe('sidebar-section-navgrp_projects')
})

test('Enter opens the first thing that was found and may be opened, and the arrow keys lead through all', () => {
  render(<App allowed={['hub', 'requests', 'hr']} />)
  const box = screen.getByTestId('sidebar-search')
  fireEvent.change(box, { target: { value: 'مسير' } })
  fireEvent.keyDown(box, { key: 'ArrowDown' })
  expect(document.activeElement).toBe(screen.getByTestId('sidebar-leaf-hr'))
  fireEvent.keyDown(screen.getByTestId('sidebar-leaf-hr'), { key: 'ArrowDown' })
  expect(document.activeElement).toBe(screen.getByTestId('sidebar-quick-hr-payroll'))
  fireEvent.keyDown(box, { key: 'Enter' })
  // Enter in the box passes over the hr screen, which was merely the carrier of the match, and
  // opens the tab that was found.
  expect(onQuick).toHaveBeenCalledWith('hr', { tab: 'payroll' })
  expect(screen.queryByTestId('sidebar-search-results')).toBeNull()
})
