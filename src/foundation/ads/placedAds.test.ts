/*
 * Checks where a click on an ad leads, for each kind of link and for missing fields.
 */
import { expect, test } from 'vitest'
import { resolveAdLink } from './placedAds'

// A refused address makes the ad unclickable, whereas an ad without a link kind still leads to the
// offers, with no plan chosen.
test.each([
  [
    { link_kind: 'url', link_value: 'https://a.example' },
    { kind: 'url', url: 'https://a.example' },
  ],
  [{ link_kind: 'url', link_value: 'http://a.example' }, null],
  [{ link_kind: 'none', link_value: 'https://a.example' }, null],
  [
    { link_kind: 'plan', link_value: 'gold' },
    { kind: 'offers', plan: 'gold' },
  ],
  [
    { link_kind: 'plan', link_value: null },
    { kind: 'offers', plan: '' },
  ],
  [{}, { kind: 'offers', plan: '' }],
])('a click on an ad with %j leads to %j', (ad, link) => {
  expect(resolveAdLink(ad)).toEqual(link)
})
