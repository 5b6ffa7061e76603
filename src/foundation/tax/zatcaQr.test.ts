import { expect, test, vi } from 'vitest'
import { zatcaQrValue } from './zatcaQr'

/** Reads the record back, independently of how it was written. */
function fieldsOf(value: string) {
  const bytes = Buffer.from(value, 'base64')
  const fields: Record<number, Buffer> = {}
  for (let at = 0; at < bytes.length; at += 2 + bytes[at + 1]) {
    fields[bytes[at]] = bytes.subarray(at + 2, at + 2 + bytes[at + 1])
  }
  return { length: bytes.length, fields, texts: Object.values(fields).map(String) }
}

test('the five fields, byte for byte', () => {
  const value = zatcaQrValue({
    sellerName: 'Bobs Records',
    vatNumber: '\u2066310122393500003\u2069',
    timestamp: '2022-04-25T15:30:00Z',
    total: 1000,
    vatTotal: '150',
  })
  expect(value).toBe('AQxCb2JzIFJlY29yZHMCDzMxMDEyMjM5MzUwMDAwMwMUMjAyMi0wNC0yNVQxNTozMDowMFoEBzEwMDAuMDAFBjE1MC4wMA==')
})

test('without data it bears the current time and no amounts', () => {
  vi.useFakeTimers({ now: new Date('2025-01-05T09:30:00Z') })
  const { length, texts } = fieldsOf(zatcaQrValue({}))
  vi.useRealTimers()
  expect(length).toBe(42)
  expect(texts).toEqual(['', '', '2025-01-05T09:30:00.000Z', '0.00', '0.00'])
})

test('a name longer than a field can say is cut after 255 bytes', () => {
  const { fields, texts } = fieldsOf(zatcaQrValue({ sellerName: 'م'.repeat(130), vatNumber: '3' }))
  expect(fields[1]).toEqual(Buffer.from('م'.repeat(130)).subarray(0, 255))
  expect(texts[1]).toBe('3')
})

test.each([
  [1150.25, '1150.25'],
  [0.125, '0.13'],
  [1.005, '1.00'],
  [-3.5, '-3.50'],
])('the total %s is written as %s', (total, text) => expect(fieldsOf(zatcaQrValue({ total })).texts[3]).toBe(text))
