/*
 * Renders the legal pages as a visitor would see them, steering them through the address and the
 * language button, and checks the texts themselves without rendering. The address is set before
 * each render, because the page takes its document from there.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { PUBLISHER_DEFAULTS } from '../../foundation/reference/publisherDefaults'
import { LegalPages } from './LegalPages'
import { legalDocs } from './legalDocs'
import { LEGAL_DOC_KEYS } from './legalTitles'

const title = () => screen.getByTestId('legal-title').textContent

beforeEach(() => localStorage.clear())

test('follows the address, and keeps its language to itself', async () => {
  // Must be stored before rendering: the page reads the language once, when it mounts.
  localStorage.setItem('erp_lang', 'en')
  window.location.hash = '#/legal/sla'
  render(<LegalPages />)
  await waitFor(() => expect(title()).toBe('Service Level Agreement'))
  expect(screen.getByTestId('legal-tab-sla').getAttribute('aria-current')).toBe('page')

  window.location.hash = '#/legal/privacy'
  // The change of address reaches the page through an event, so the new title has to be waited
  // for; the click below takes effect at once.
  await waitFor(() => expect(title()).toBe('Privacy Policy'))
  fireEvent.click(screen.getByTestId('legal-lang'))
  expect(title()).toBe('سياسة الخصوصية')
  expect(screen.getByTestId('legal-page').dir).toBe('rtl')
  expect(localStorage.getItem('erp_lang')).toBe('en')
})

test('every document is whole in both languages', () => {
  // In the order of LEGAL_DOC_KEYS: terms 11, privacy 9, dpa 5, refund 4, sla 4, about 4. Adding
  // or removing a section means changing its number here.
  expect(LEGAL_DOC_KEYS.map(key => legalDocs[key].sections.length)).toEqual([11, 9, 5, 4, 4, 4])
  for (const { sections } of Object.values(legalDocs)) {
    for (const { h, p } of sections) {
      expect(h.ar + p.ar).toMatch(/[؀-ۿ]/)
      // One Arabic letter in an English text fails, which also catches swapped arguments of
      // legalSection.
      expect(h.en + p.en).not.toMatch(/[؀-ۿ]/)
    }
  }
})

test('dates stay in their order and on one line, in either language', async () => {
  window.location.hash = '#/legal/about'
  render(<LegalPages />)
  // getByText throws unless exactly one element holds just this date, so the date needs an element
  // of its own.
  const isWhole = () => screen.getByText(PUBLISHER_DEFAULTS.cr_issued).matches('bdi[dir=ltr].whitespace-nowrap')
  await waitFor(() => expect(isWhole()).toBe(true))
  fireEvent.click(screen.getByTestId('legal-lang'))
  expect(isWhole()).toBe(true)
})
