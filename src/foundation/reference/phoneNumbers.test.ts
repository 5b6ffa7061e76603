/*
 * Checks that differently written phone numbers give the same digits for storing and chatting,
 * while a call link keeps the number nearly as typed.
 */
import { expect, test } from 'vitest'
import { callLink, phoneDigits } from './phoneNumbers'

// "+966 (0) 50 123 4567" becomes 9660501234567, and then its leading 9660 is replaced by 966.
// Foreign codes stay as they are.
test.each([
  ['0501234567', '966501234567'],
  ['50 123 4567', '966501234567'],
  ['٠٥٠١٢٣٤٥٦٧', '966501234567'],
  ['+966 50-123-4567', '966501234567'],
  ['+966 (0) 50 123 4567', '966501234567'],
  ['00966501234567', '966501234567'],
  ['011 456 7890', '966114567890'],
  ['920012345', '966920012345'],
  ['+20 100 123 4567', '201001234567'],
  ['00971501234567', '971501234567'],
])('%s is the number %s', (phone, digits) => {
  expect(phoneDigits(phone)).toBe(digits)
})

// Only nine digits that begin with 5 get a 0 in front; the seven of "5012345" don't.
test.each([
  ['+966 50-123 4567', 'tel:+966501234567'],
  ['٠٥٠١٢٣٤٥٦٧', 'tel:0501234567'],
  ['50 123 4567', 'tel:0501234567'], // from a sheet, which took it for a number
  ['920012345', 'tel:920012345'],
  ['5012345', 'tel:5012345'],
])('a call to %s goes to the number as it was written, with its 0', (phone, link) => {
  expect(callLink(phone)).toBe(link)
})
