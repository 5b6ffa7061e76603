/*
 * Checks which addresses name a legal document, and that the router switches between the legal
 * pages, the app and the notice about a missing backend.
 */
import { act, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { legalDocOf } from './legalAddress'
import { RootRouter } from './RootRouter'

vi.mock('../root/AppRoot', () => ({ AppRoot: () => <main>the app</main> }))

// Names match in lower case and as a whole, and 'constructor' must not be found as an inherited
// object property.
test.each([
  ['#/legal/terms', 'terms'],
  ['#/legal/privacy?from=mail', 'privacy'],
  ['#/legal/Terms', null],
  ['#/legal/termsandmore', null],
  ['#/legal/constructor', null],
  ['#x/legal/terms', null],
  ['', null],
])('the address "%s" names %s', (hash, doc) => expect(legalDocOf(hash)).toBe(doc))

test('a legal page replaces the app and gives way to it again', async () => {
  const go = (hash: string) =>
    act(async () => {
      // The listener has to be there before the hash changes; waiting for the event inside act
      // lets React finish the switch before the test looks.
      const changed = new Promise(done => window.addEventListener('hashchange', done, { once: true }))
      window.location.hash = hash
      await changed
    })
  render(<RootRouter />)
  expect(screen.getByText('the app')).toBeTruthy()
  await go('#/legal/about')
  expect(await screen.findByTestId('legal-page')).toBeTruthy()
  expect(screen.queryByText('the app')).toBeNull()
  await go('#/')
  expect(screen.getByText('the app')).toBeTruthy()
})

test('pages that were built without the address of a backend say what is missing', async () => {
  vi.stubGlobal('__NAVO_BACKEND__', undefined)
  // Makes the import below evaluate the modules again, now under the stubbed global.
  vi.resetModules()
  const { RootRouter: Built } = await import('./RootRouter')
  render(<Built />)
  expect(screen.getByRole('alert').textContent).toContain('VITE_SUPABASE_URL')
  vi.unstubAllGlobals()
})
