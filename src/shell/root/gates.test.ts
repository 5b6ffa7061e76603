/*
 * Pins down which gate a visitor meets for a given set of facts. Every case varies one base record
 * and passes through gateFor, a pure function, so nothing is rendered or mocked. Since the first
 * matching rule wins there, several cases set competing facts to hold the order of the rules in
 * place.
 */
import { expect, test } from 'vitest'
import { type GateFacts, gateFor } from './gates'

/**
 * Passes every rule and yields null: signed in, employees read, none found. platformOwner is false
 * here despite the constant's name.
 */
const owner: GateFacts = {
  signedIn: true,
  passwordDue: false,
  platformOwner: false,
  adminUnlocked: false,
  staffLogin: { loading: false },
  acting: false,
  scoped: true,
  employees: { loading: false, connected: true, count: 0 },
}
const withStaff = { ...owner, employees: { ...owner.employees, count: 3 } }

// The disabled login is also unlocked and acting, yet stays out because that rule comes earlier.
// Likewise the unscoped case gets 'pin' while employees are still loading.
test.each([
  ['nothing is known yet', { ...owner, signedIn: undefined }, 'checking'],
  ['a visitor signs in, also with a stale recovery link', { ...owner, signedIn: false, passwordDue: true }, 'sign-in'],
  ['a temporary password is changed before anything else', { ...withStaff, passwordDue: true }, 'new-password'],
  ['a company without employees needs no gate', owner, null],
  ['a shared login asks who is there', withStaff, 'pin'],
  ['the chosen employee works', { ...withStaff, acting: true }, null],
  ['whoever gave a PIN isn’t asked again while his record comes', { ...withStaff, acting: undefined }, 'checking'],
  ['the account password opens too', { ...withStaff, adminUnlocked: true }, null],
  ['the operator is not an employee', { ...withStaff, platformOwner: true }, null],
  [
    'a disabled staff login never gets further, whatever it typed',
    { ...withStaff, staffLogin: { loading: false, disabled: true }, adminUnlocked: true, acting: true },
    'disabled',
  ],
  ['nobody enters while the login is being looked up', { ...owner, staffLogin: { loading: true } }, 'checking'],
  [
    'an empty list after a failure does not open the till',
    { ...owner, employees: { loading: false, connected: false, count: 0 } },
    'pin-unknown',
  ],
  [
    'without separate companies only the account password helps',
    { ...owner, scoped: false, employees: { loading: true, connected: true, count: 0 } },
    'pin',
  ],
])('%s', (_, facts, gate) => {
  expect(gateFor(facts)).toBe(gate)
})
