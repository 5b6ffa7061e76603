/*
 * Checks how an IBAN is cleaned, grouped, verified and matched to its bank. One correct IBAN
 * serves as the base that the cases then damage, so a rejected variant fails because of that one
 * change.
 */
import { expect, test } from 'vitest'
import { bankOfIban, groupIban, isSaudiIban } from './banks'

const IBAN = 'SA0380000000608010167519'

test('an IBAN is read as people type it', () => {
  expect(isSaudiIban(' sa03 8000 0000 6080 1016 7519 ')).toBe(true)
  expect(groupIban('sa03 80000000608010167519')).toBe('SA03 8000 0000 6080 1016 7519')
  expect(groupIban('SA0380')).toBe('SA03 80')
  expect([isSaudiIban(null), bankOfIban(null), groupIban(null)]).toEqual([false, null, ''])
})

test('a wrong digit and two swapped ones are found', () => {
  // Starts at 2 because the letters SA fill the first two places.
  for (let at = 2; at < IBAN.length; at++) {
    const wrong = `${IBAN.slice(0, at)}${(Number(IBAN[at]) + 1) % 10}${IBAN.slice(at + 1)}`
    expect(isSaudiIban(wrong), wrong).toBe(false)
    // The last digit has no right neighbour, and swapping equal digits would give back the same
    // correct IBAN.
    if (at + 1 === IBAN.length || IBAN[at] === IBAN[at + 1]) continue
    const swapped = `${IBAN.slice(0, at)}${IBAN[at + 1]}${IBAN[at]}${IBAN.slice(at + 2)}`
    expect(isSaudiIban(swapped), swapped).toBe(false)
  }
})

// Wrong check digits, as in SA99, still name the bank.
test.each([
  [IBAN, 'Al Rajhi Bank'],
  ['SA9905000000608010167519', 'Alinma Bank'],
  ['SA0399000000608010167519', undefined],
  ['SA038000000060801016751', undefined],
  ['AE0380000000608010167519', undefined],
])('the bank of %s is %s', (iban, name) => expect(bankOfIban(iban)?.en).toBe(name))
