/*
 * Checks how stored operator details and support contacts are laid over the built-in defaults, and
 * how addresses and chat links are put together from them. The tests write to one shared store, so
 * each sets what it reads.
 */
import { expect, test } from 'vitest'
import {
  publisherAddressLine,
  publisherStore,
  setPublisherInfo,
  setSupportContacts,
  supportWhatsAppLink,
} from './publisher'
import { DEFAULT_SUPPORT_PHONE, PUBLISHER_DEFAULTS } from './publisherDefaults'

// A blank city falls back to the default, but a blank VAT number is kept as empty, since its key
// is present in the record.
test.each([
  ['one field', { vat_number: ' 311111111100003 ' }, { vat_number: '311111111100003' }],
  ['empty and unknown fields', { city_en: '  ', name_ar: null, owner: 'x' }, {}],
  ['no VAT number, because there is none yet', { vat_number: ' ' }, { vat_number: '' }],
  ['nothing', null, {}],
  ['a text', 'Navo', {}],
])('%s stored: the rest stays as the defaults say', (_, stored, changed) => {
  // This name must be gone after the second call: each record is laid over the defaults, not over
  // the one before it.
  setPublisherInfo({ name_en: 'An earlier record' })
  setPublisherInfo(stored)
  expect(publisherStore.get().currentPublisherInfo).toEqual({ ...PUBLISHER_DEFAULTS, ...changed })
})

test('the address reads from the city in Arabic and from the building in English', () => {
  const place = {
    building_no: '7',
    postal_code: '12345',
    street_ar: 'ش',
    district_ar: 'ح',
    city_ar: 'م',
    country_ar: 'د',
  }
  // The one-letter parts show the order in each language. The Arabic line leaves out the country,
  // although one is given here.
  const info = { ...PUBLISHER_DEFAULTS, ...place, street_en: 'S', district_en: 'D', city_en: 'C', country_en: 'K' }
  expect(publisherAddressLine('ar', info)).toBe('م، ح، ش، 7 - 12345')
  expect(publisherAddressLine('en', info)).toBe('7 S, D, C 12345, K')
})

test('a support chat is addressed by the digits of the phone, and begins with the text', () => {
  setSupportContacts({ phone: ' +966 55 123 4567 ', email: 'help@navo.example ' })
  expect(publisherStore.get()).toMatchObject({ supportPhone: '+966 55 123 4567', supportEmail: 'help@navo.example' })
  expect(supportWhatsAppLink()).toBe('https://wa.me/966551234567')
  expect(supportWhatsAppLink('a & b')).toBe('https://wa.me/966551234567?text=a%20%26%20b')

  // Both contacts are replaced together: a blank phone brings back the default, and the email that
  // isn't passed becomes empty instead of staying.
  setSupportContacts({ phone: '  ' })
  expect(publisherStore.get()).toMatchObject({ supportPhone: DEFAULT_SUPPORT_PHONE, supportEmail: '' })
})
