import { toLatinDigits } from '../text/numbers'

/**
 * A phone number with its country code and nothing but digits, however it was written. One without a code is of Saudi
 * Arabia: it begins with its 0 (0501234567) or has the nine digits that follow it.
 */
export const phoneDigits = (phone: string): string =>
  toLatinDigits(phone)
    .replace(/\D/g, '')
    .replace(/^00/, '')
    .replace(/^(966)?0|^(?=\d{9}$)/, '966')

/** Calls a phone number as it was written. Sheets drop the 0 that a mobile number of Saudi Arabia begins with. */
export const callLink = (phone: string): string =>
  `tel:${toLatinDigits(phone)
    .replace(/[^\d+]/g, '')
    .replace(/^(?=5\d{8}$)/, '0')}`

/** Opens a chat with a phone number, with the text already written. */
export const whatsAppLink = (phone: string, text = ''): string =>
  `https://wa.me/${phoneDigits(phone)}${text && `?text=${encodeURIComponent(text)}`}`

export const isSaudiMobile = (phone: string): boolean => /^9665\d{8}$/.test(phoneDigits(phone))
