/*
 * Plays the fingerprint's registration and proof against a false server and a false phone. Both
 * write to the shared steps, so a test can check not only the result but also what the owner was
 * asked and in which order. The server's state changes when a key is registered, which lets one
 * test go from an unknown phone to a signed proof.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { playWrapper } from '../native/falseWrapper'
import { fingerprintProof, registerFingerprint } from './fingerprint'

/** Every step that the owner of the phone or the server takes part in. */
let steps: string[]
let server: { required: boolean; registered: boolean; error?: string }

// The mock reads server and steps only when it is called, so each test can set them after the
// import.
vi.mock('../callMobileApi', () => ({
  async callMobileApi(action: string, params: { purpose?: string; public_key?: string }) {
    const { required, registered, error } = server
    if (error) return { ok: false, error }
    if (action === 'bio_register') {
      server.registered = true
      steps.push(`keeps ${params.public_key}`)
      return { ok: true }
    }
    // Refusals carry required too, because fingerprintProof reads it before it decides whether an
    // unregistered phone must register.
    if (params.purpose === 'register' && registered) return { ok: false, error: 'bio_already_registered', required }
    if (params.purpose === 'assert' && !registered) return { ok: false, error: 'bio_not_registered', required }
    return { ok: true, challenge: `${params.purpose}?`, required }
  },
}))

function playPhone({ available = true, failure }: { available?: boolean; failure?: object } = {}) {
  const asked = (step: string) => {
    // Noted before the failure is thrown, so a cancelled signature still leaves 'signs' among the
    // steps.
    steps.push(step)
    if (failure) throw failure
  }
  playWrapper({
    NavoBio: {
      available: async () => ({ available }),
      async register({ challenge }) {
        asked('registers')
        return { publicKey: 'key', signature: `signed ${challenge}` }
      },
      async sign({ challenge }) {
        asked('signs')
        return { signature: `signed ${challenge}` }
      },
    },
  })
}

// Starts each test with an employee who must give a proof and has a key; the rows state only what
// differs.
beforeEach(() => {
  steps = []
  server = { required: true, registered: true }
})
afterEach(() => {
  // Takes the wrapper away again, so the last test runs as a plain browser.
  delete window.Capacitor
})

const proof = { status: 'ok', bio: { challenge: 'assert?', native: true, signature: 'signed assert?' } }

/**
 * A code counts before the message, so the second row gives 'no_key' whatever its message says.
 * Cancelling is recognised within any text and in any case, while the other reasons must match
 * exactly.
 */
const failures: [object, string][] = [
  [{ message: 'User CANCELED it' }, 'cancelled'],
  [{ code: 'no_key', message: 'Nothing there' }, 'no_key'],
  [{ message: 'key_invalidated' }, 'key_invalidated'],
  [{ message: 'Sensor is dirty' }, 'failed'],
]

test.each<{
  title: string
  server?: Partial<typeof server>
  phone?: Parameters<typeof playPhone>[0]
  gives: object
  steps?: string[]
}>([
  {
    title: 'where nobody asks for a proof, the phone shows nothing',
    server: { required: false },
    phone: { available: false },
    gives: { status: 'ok' },
  },
  {
    title: 'nor does it before it is registered',
    server: { required: false, registered: false },
    gives: { status: 'ok' },
  },
  { title: 'a registered phone signs', gives: proof, steps: ['signs'] },
  {
    title: 'a new one registers first',
    server: { registered: false },
    gives: proof,
    steps: ['registers', 'keeps key', 'signs'],
  },
  {
    title: 'a phone that knows nobody can prove nothing',
    phone: { available: false },
    gives: { status: 'unsupported' },
  },
  { title: 'a phone that was unbound', server: { error: 'unauthorized' }, gives: { status: 'unauthorized' } },
  { title: 'no network', server: { error: 'network' }, gives: { status: 'network' } },
  ...failures.map(([failure, status]) => ({
    ...{ title: `${status} by the phone`, phone: { failure }, gives: { status }, steps: ['signs'] },
  })),
])('$title', async ({ server: asked, phone, gives, steps: taken = [] }) => {
  Object.assign(server, asked)
  playPhone(phone)
  expect(await fingerprintProof()).toEqual(gives)
  // For a new phone the first request is refused, then the key is made and kept, and a second
  // challenge is signed: 'registers', 'keeps key', 'signs'.
  expect(steps).toEqual(taken)
})

test.each([
  ['nobody asks for it', { required: false, registered: false }, {}, 'skipped'],
  ['the phone knows nobody', { registered: false }, { available: false }, 'unsupported'],
  ['there is one already', {}, {}, 'already'],
])('an activation registers no fingerprint when %s', async (_, asked, phone, expected) => {
  Object.assign(server, asked)
  playPhone(phone)
  // True makes the registration optional. An unable phone then ends it before the server is asked,
  // and an employee who needs no proof ends it after the challenge but before a key is made.
  expect(await registerFingerprint(true)).toBe(expected)
  expect(steps).toEqual([])
})

test('a browser without an authenticator has no proof', async () => {
  // The server does ask for a proof here, so the result comes from the missing authenticator and
  // not from a proof nobody wants.
  expect(await fingerprintProof()).toEqual({ status: 'unsupported' })
})
