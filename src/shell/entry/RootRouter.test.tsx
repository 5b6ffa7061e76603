import { act, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { legalDocOf } from './legalAddress'
import { RootRouter } from './RootRouter'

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
      const changed = new Promise(done => window.addEventListener('hashchange', done, { once: true }))
      window.location.hash = hash
      await changed
    })
  render(<RootRouter />)
  const app = screen.getByRole('main').textContent
  await go('#/legal/about')
  expect(screen.getByRole('main').textContent).not.toBe(app)
  await go('#/')
  expect(screen.getByRole('main').textContent).toBe(app)
})
