import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { QuickAccessCentre } from './QuickAccessCentre'

const nav = { goTo: vi.fn(), goTab: vi.fn(), submitNew: vi.fn() }
const keys = userEvent.setup()
const focused = () => (document.activeElement as HTMLElement).dataset.testid
const panel = () => screen.queryByTestId('quick-access-panel')

beforeEach(() => {
  localStorage.clear()
  vi.clearAllMocks()
  // jsdom lays nothing out; the launcher is on screen.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList)
  render(<QuickAccessCentre allowedViews={['hub', 'requests', 'invoices']} nav={nav} />)
})

const open = async () => {
  fireEvent.keyDown(document, { key: 'ن', code: 'KeyK', ctrlKey: true })
  await screen.findByTestId('quick-access-panel')
}

test('the whole centre works by keyboard, also an Arabic one', async () => {
  await open()
  expect(focused()).toBe('quick-access-search')
  await keys.keyboard('{ArrowDown}')
  expect(focused()).toBe('qa-chip-s_inv')
  await keys.keyboard('{ArrowUp}')
  expect(focused()).toBe('qa-star-u_meet')
  await keys.keyboard('{Escape}')
  expect(panel()).toBeNull()
  expect(focused()).toBe('quick-access-btn')

  await open()
  await keys.keyboard('{ArrowDown}{Enter}')
  expect(nav.goTo).toHaveBeenCalledWith('invoices', { openForm: true })
  expect(panel()).toBeNull()
  expect(localStorage.getItem('navo_erp_quick_recent')).toBe('["s_inv"]')
})

test('Enter runs the first action found that the user may run, at the tab and with the form that it names', async () => {
  cleanup()
  render(<QuickAccessCentre allowedViews={['requests', 'sales']} nav={nav} />)
  await open()
  await keys.keyboard('{Enter}new{Enter}')
  expect(nav.goTab.mock.calls).toEqual([['sales', { tab: 'quotes', openForm: true }]])
  expect(nav.goTo).not.toHaveBeenCalled()
  await open()
  await keys.keyboard('nothing of this name{Enter}')
  expect(panel()).not.toBeNull()
})

test('what was typed waits when the keys that opened the centre close it', async () => {
  await open()
  await keys.keyboard('فاتوره')
  fireEvent.keyDown(document, { key: 'k', metaKey: true })
  expect(panel()).toBeNull()
  await open()
  expect(screen.getByTestId('quick-access-search')).toHaveProperty('value', 'فاتوره')
  fireEvent.pointerDown(document.body)
  await open()
  expect(screen.getByTestId('quick-access-search')).toHaveProperty('value', '')
})

test('the keys open nothing behind a dialog', () => {
  const { unmount } = render(<Modal open onClose={() => {}} title="Invoice" />)
  fireEvent.keyDown(document, { key: 'k', ctrlKey: true })
  expect(panel()).toBeNull()
  unmount()
  fireEvent.keyDown(document, { key: 'k', ctrlKey: true })
  expect(panel()).not.toBeNull()
})

test('a locked action is shown and does nothing', async () => {
  await open()
  await keys.click(screen.getByTestId('qa-all-hr'))
  await keys.click(screen.getByTestId('qa-act-h_pay'))
  expect(panel()).not.toBeNull()
  expect(nav.goTab).not.toHaveBeenCalled()
  expect(screen.queryByTestId('qa-star-h_pay')).toBeNull()
})

test('the last favourite taken away leaves none, not the first ones again', async () => {
  localStorage.setItem('navo_erp_quick_favorites', '["r_new"]')
  await open()
  await keys.click(screen.getByTestId('qa-star-r_new'))
  expect(localStorage.getItem('navo_erp_quick_favorites')).toBe('[]')
  expect(screen.queryByTestId('qa-favs')).toBeNull()
})
