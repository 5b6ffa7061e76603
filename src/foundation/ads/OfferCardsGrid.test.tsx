import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { OfferCardsGrid } from './OfferCardsGrid'
import { normalizeOfferCard, offerCardToPricingCard } from './offerCard'

const open = vi.fn()
beforeEach(() => vi.stubGlobal('open', open))
afterEach(() => {
  vi.unstubAllGlobals()
  open.mockReset()
})

test.each([
  ['width', 250.6, 251],
  ['width', 1000, 480],
  ['height', 100, 260],
  ['height', 'tall', 0],
  ['height', null, 0],
  ['price', -5, null],
  ['price', 19.999, 20],
  ['link_kind', 'offers', 'plan'],
  ['plan_key', '', null],
])('a stored card with %s %j is shown with %j', (field, stored, shown) => {
  expect(normalizeOfferCard({ [field]: stored })).toHaveProperty(field, shown)
})

test('an English title never stands in for the Arabic one', () => {
  const card = offerCardToPricingCard({ title_en: 'Gold', features_ar: 'ميزة' }, 'en')
  expect(card).toMatchObject({ key: 'oc-new', name_ar: '', name_en: 'Gold', features_en: 'ميزة' })
})

test.each([
  [
    'its link, without the spaces around it',
    { link_kind: 'url', link_value: ' https://a.example ' },
    'https://a.example',
    null,
  ],
  ['nothing for an unsafe link', { link_kind: 'url', link_value: 'javascript:alert(1)' }, null, null],
  ['its plan', { link_value: 'gold', plan_key: 'old' }, null, 'gold'],
  ['the plan it was made for', { plan_key: 'old' }, null, 'old'],
  ['nothing without a plan', {}, null, null],
])('picking a card gives %s', (_, card, address, key) => {
  const onPick = vi.fn()
  render(<OfferCardsGrid cards={[{ id: 'a', ...card }]} onPick={onPick} />)
  fireEvent.click(screen.getByRole('button', { name: 'اشترك الآن' }))
  expect(open.mock.calls.map(call => call[0])).toEqual(address ? [address] : [])
  expect(onPick.mock.calls).toEqual(key ? [[{ key }]] : [])
})

test('a preview shows the button, which does nothing; a card without a link has none', () => {
  const onPick = vi.fn()
  render(
    <OfferCardsGrid
      preview
      cards={[
        { id: 'a', plan_key: 'gold' },
        { id: 'b', link_kind: 'none' },
      ]}
      onPick={onPick}
    />,
  )
  fireEvent.click(screen.getByRole('button'))
  expect(onPick).not.toHaveBeenCalled()
})

test.each([
  [{ price: 0, old_price: 100 }, 'السعر عند التواصل'],
  [{ price: 1000, old_price: 2000 }, '2,000.00 SAR 1,000.00 SAR شامل ضريبة القيمة المضافة'],
  [{ price: 100, period_ar: 'شهرياً' }, '100.00 SAR شهرياً · شامل ضريبة القيمة المضافة'],
])('prices %j read %s', (prices, text) => {
  render(<OfferCardsGrid cards={[{ id: 'a', link_kind: 'none', ...prices }]} />)
  const shown = [...screen.getByTestId('oc-a-oc-a').querySelector('p')!.children].map(part => part.textContent)
  expect(shown.join(' ').replace(/[\u2066\u2069]/g, '')).toBe(text)
})
