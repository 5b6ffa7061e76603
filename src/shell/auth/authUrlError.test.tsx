/*
 * Checks which code is taken from an address and what is left of it.
 */
import { expect, test } from 'vitest'
import { takeAuthUrlError } from './authUrlError'

// In the first address error_code wins over both errors; the last has no error and stays whole.
test.each([
  ['/?error=server_error#error=access_denied&error_code=otp_expired', 'otp_expired', '/'],
  ['/?error=access_denied', 'access_denied', '/'],
  ['/?workspace=1#/legal/terms', null, '/?workspace=1#/legal/terms'],
])('%s', (address, code, left) => {
  window.history.replaceState(null, '', address)
  expect(takeAuthUrlError()).toBe(code)
  expect(window.location.href.replace(window.location.origin, '')).toBe(left)
})
