/*
 * Checks how typed text becomes a position, and how the values of a site form become a circle, a
 * shape or a refusal. The first table runs parseMapsLink alone on links, plain coordinates and
 * texts that hold no position. The other two run enteredSite, which reads its link box through the
 * same parser.
 */
import { expect, test } from 'vitest'
import { enteredSite } from './enteredSite'
import { parseMapsLink } from './mapsLink'

const PLACE = { lat: 24.7136, lng: 46.6753 }

test.each([
  [
    'the marked place of a link, not its view',
    'https://maps.test/place/X/@24.1,46.2,17z/data=!3d24.7136!4d46.6753',
    PLACE,
  ],
  ['the view of a link', 'https://maps.test/@24.7136,46.6753,17z', PLACE],
  ['a question of a link', 'https://maps.test/?q=24.7136%2C+46.6753&z=4', PLACE],
  ['a marker of OpenStreetMap', 'https://osm.test/?mlat=24.7136&mlon=46.6753#map=17', PLACE],
  ['degrees', '24.7136° N, 46.6753° E', PLACE],
  ['Arabic digits', '٢٤٫٧١٣٦، ٤٦٫٦٧٥٣', PLACE],
  ['south and west', '-33.45 -70.66', { lat: -33.45, lng: -70.66 }],
  ['nowhere', '0, 0', { error: 'none' }],
  ['beyond the pole', '95, 46', { error: 'none' }],
  ['a text that decodes to nothing', '100% of it', { error: 'none' }],
  ['a short link', 'https://maps.app.goo.gl/AbCd', { error: 'short' }],
  ['nothing', ' ', { error: 'empty' }],
])('%s is read', (_, typed, found) => {
  expect(parseMapsLink(typed)).toEqual(found)
})

/**
 * A box of 0.001 degrees to each side of PLACE, so its centre is PLACE again. A corner lies about
 * 111.2 m north or south and 101 m east or west of it, some 150.2 m away, for which 151 is
 * expected.
 */
const corners = '24.7126, 46.6743\n24.7126, 46.6763\n24.7146, 46.6763\n24.7146, 46.6743'

test.each([
  ['a circle of its own radius', { ...PLACE, radius_m: '20' }, { ...PLACE, radius_m: 20, polygon: null }],
  ['one without a radius', { ...PLACE, radius_m: '0' }, { ...PLACE, radius_m: 150, polygon: null }],
  ['a link that somebody mended', { link: '24, 46', lat: '24.7136', lng: '46.6753' }, { ...PLACE, radius_m: 150 }],
  ['corners, whatever was typed beside them', { lat: 1, lng: 1, radius_m: 9, corners }, { ...PLACE, radius_m: 151 }],
])('a site of %s', (_, values, site) => {
  // Only the fields named in a case are compared, so the last two cases say nothing of the
  // polygon.
  expect(enteredSite(values)).toMatchObject(site)
})

test.each([
  ['no place', {}, 'Paste a Google Maps link or enter the coordinates'],
  ['a place off the earth', { lat: 91, lng: 46 }, 'Paste a Google Maps link or enter the coordinates'],
  ['two corners', { ...PLACE, corners: '24, 46\n25, 46' }, 'A shape needs at least 3 corners'],
  ['a radius below nothing', { ...PLACE, radius_m: -5 }, 'Radius must be 50 to 5000 m'],
  ['a blind GPS', { ...PLACE, max_accuracy_m: 501 }, 'Accepted error is 10-500 m'],
  ['a wide border', { ...PLACE, edge_buffer_m: 101 }, 'Tolerance is 0-100 m'],
])('a site with %s is refused', (_, values, fault) => {
  // The fault must be the whole result, with no centre beside it, while of its wording only the
  // English is compared.
  expect(enteredSite(values)).toEqual({ fault: expect.objectContaining({ en: fault }) })
})
