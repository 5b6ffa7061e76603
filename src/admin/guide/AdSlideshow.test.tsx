/*
 * Drives the slideshow through the DOM with `fetch` and `window.open` stubbed. An empty placement
 * comes first, then one with three ads; time moves the slides, and clicks show where the current
 * one leads.
 */
import { act, fireEvent, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { show } from '../../../tests/screen'
import { AdSlideshow } from './AdSlideshow'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const ad = (id: string, dur: number, link_kind: string, link_value = '') => ({
  id,
  link_kind,
  link_value,
  design: { dur, els: [{ t: 'text', en: id }] },
})

test('shows the ads of its placement, and only the current one can be followed', async () => {
  const opened = vi.fn()
  vi.stubGlobal('open', opened)
  // Answers by the placement in the request body: `guide` gets three ads, `offers` an empty list.
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    const { p_placement } = JSON.parse(String(body))
    const ads = [
      ad('a', 10, 'url', 'https://a.example'),
      ad('b', 2, 'plan', 'gold'),
      ad('c', 2, 'url', 'http://c.example'),
    ]
    return new Response(JSON.stringify(p_placement === 'guide' ? ads : []))
  })
  const onOffers = vi.fn()
  const { container } = show(<AdSlideshow placement="offers" />)
  await act(async () => {})
  expect(container.textContent).toBe('')

  // `shouldAdvanceTime` lets the faked clock run on with real time, so that `findByText` can still
  // wait for the ads.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  show(<AdSlideshow placement="guide" onOffers={onOffers} />)
  fireEvent.click(await screen.findByText('a'))
  expect(opened).toHaveBeenCalledWith('https://a.example', '_blank', 'noopener,noreferrer')

  await act(async () => {})
  // The first ad has a `dur` of 10, so 10,000 ms bring up the second.
  act(() => vi.advanceTimersByTime(10_000))
  expect(screen.getAllByRole('tab').map(dot => dot.ariaSelected)).toEqual(['false', 'true', 'false'])
  expect(screen.getByTestId('ad-slide-0').hasAttribute('inert')).toBe(true)
  fireEvent.pointerEnter(screen.getByTestId('ads-guide'))
  // While the pointer rests on the frame, even a minute doesn't move on from `b`, whose `dur` is
  // 2.
  act(() => vi.advanceTimersByTime(60_000))
  fireEvent.click(screen.getByText('b'))
  expect(onOffers).toHaveBeenCalledExactlyOnceWith({ kind: 'offers', plan: 'gold' })
  expect(screen.getByText('c').closest('button')).toBeNull()
})
