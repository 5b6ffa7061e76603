import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { normalizeAdDesign } from '../../foundation/ads/design'
import type { PublicAd } from '../../foundation/ads/placedAds'
import { AuthFrame } from './AuthFrame'
import { SignInAds } from './SignInAds'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const ad = (id: string, design: object = {}, link_kind = 'none', link_value = ''): PublicAd => ({
  id,
  link_kind,
  link_value,
  design: normalizeAdDesign({ els: [{ t: 'text', ar: id }], ...design }),
})
const pass = (seconds: number) => act(() => vi.advanceTimersByTime(seconds * 1000))
const chosen = () => screen.getAllByRole('tab').findIndex(dot => dot.getAttribute('aria-selected') === 'true')

test('asks for offers and ads only where their links can be followed, and once for all frames', async () => {
  vi.useRealTimers()
  const rows = [{ id: 'a', link_kind: 'plan', link_value: 'gold', design: { els: [{ t: 'text', ar: 'عرض' }] } }]
  const offer = { title_ar: 'خصم <b>اليوم</b>', title_en: null, body_ar: null, body_en: 'Only today', until: null }
  const fetched = vi.fn(
    async (address: string) => new Response(JSON.stringify(address.endsWith('public_offer') ? [offer] : rows)),
  )
  vi.stubGlobal('fetch', fetched)
  const { unmount } = render(<AuthFrame>form</AuthFrame>)
  await act(async () => {})
  expect(fetched).not.toHaveBeenCalled()
  unmount()

  const offers = vi.fn()
  render(<AuthFrame offers={offers}>form</AuthFrame>)
  render(<AuthFrame offers={offers}>form</AuthFrame>)
  fireEvent.click((await screen.findAllByText('عرض'))[0])
  expect(offers).toHaveBeenCalledWith({ kind: 'offers', plan: 'gold' })
  expect(fetched).toHaveBeenCalledTimes(2)
  expect((await screen.findAllByTestId('public-offer'))[0].textContent).toBe('خصم <b>اليوم</b>')
  expect(screen.queryAllByRole('tab')).toEqual([])
})

test('each ad stays for its own time, and for all of it after it was chosen', () => {
  render(<SignInAds ads={[ad('a', { dur: 10 }), ad('b', { dur: 2 }), ad('c')]} offers={() => {}} />)
  pass(9)
  expect(chosen()).toBe(0)
  pass(1)
  expect(chosen()).toBe(1)
  pass(1)
  fireEvent.click(screen.getByTestId('ad-dot-2'))
  pass(5)
  expect(chosen()).toBe(2)
  pass(1)
  expect(chosen()).toBe(0)
})

test('the ads wait for whoever points at them, reaches them by keyboard or stopped them', () => {
  render(<SignInAds ads={[ad('a', {}, 'offers'), ad('b')]} offers={() => {}} />)
  const slideshow = screen.getByTestId('ad-slideshow')
  const pause = screen.getByTestId('ad-pause')
  for (const [stop, resume] of [
    [() => fireEvent.pointerEnter(slideshow), () => fireEvent.pointerLeave(slideshow)],
    [
      () => fireEvent.focus(slideshow.querySelector('button')!),
      () => fireEvent.blur(slideshow.querySelector('button')!),
    ],
    [() => fireEvent.click(pause), () => fireEvent.click(pause)],
  ]) {
    stop()
    pass(20)
    expect(chosen()).toBe(0)
    resume()
    pass(6)
    expect(chosen()).toBe(1)
    pass(6)
  }
})

test('a background ad empties the column beside the card and keeps its link', () => {
  const background = { layout: 'background', dur: 2 }
  const open = vi.fn()
  vi.stubGlobal('open', open)
  render(
    <SignInAds
      ads={[ad('a', background, 'url', 'https://a.example'), ad('b'), ad('c', background), ad('d')]}
      offers={() => {}}
    />,
  )
  expect(screen.getByTestId('ad-background').textContent).toBe('a')
  expect(screen.queryByTestId('ad-slideshow')).toBeNull()
  fireEvent.click(screen.getByTestId('auth-offers-link'))
  expect(open).toHaveBeenCalledWith('https://a.example', '_blank', 'noopener,noreferrer')

  pass(2)
  expect(screen.queryByTestId('ad-background')).toBeNull()
  expect(screen.queryByTestId('auth-offers-link')).toBeNull()
  expect(screen.getByTestId('ad-slide-0').getAttribute('aria-hidden')).toBe('false')
  expect(screen.getByTestId('ad-slide-1').textContent).toBe('d')
  expect(screen.getAllByRole('tab')).toHaveLength(4)
})

test('fewer ads than before show the last one, then the first', () => {
  const ads = [ad('a'), ad('b'), ad('c'), ad('d')]
  const { rerender } = render(<SignInAds ads={ads} offers={() => {}} />)
  fireEvent.click(screen.getByTestId('ad-dot-3'))
  rerender(<SignInAds ads={ads.slice(0, 2)} offers={() => {}} />)
  expect(chosen()).toBe(1)
  pass(6)
  expect(chosen()).toBe(0)
})
