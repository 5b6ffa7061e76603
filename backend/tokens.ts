import { createHmac, timingSafeEqual } from 'node:crypto'

export type Claims = Record<string, unknown>

const HEADER = encode({ alg: 'HS256', typ: 'JWT' })

/** A signed token that says what it is given. `exp`, in seconds, ends its life. */
export function signToken(secret: string, claims: Claims): string {
  const content = `${HEADER}.${encode({ iat: Math.floor(Date.now() / 1000), ...claims })}`
  return `${content}.${signature(secret, content).toString('base64url')}`
}

/** What a token says, or null when it wasn't signed here or has expired. */
export function readToken(secret: string, token: string): Claims | null {
  const [header, payload, given = '', rest] = token.split('.')
  // One algorithm is spoken here, so that no token can choose a weaker one.
  if (header !== HEADER || rest !== undefined) return null
  const expected = signature(secret, `${header}.${payload}`)
  const received = Buffer.from(given, 'base64url')
  if (received.length !== expected.length || !timingSafeEqual(received, expected)) return null
  const claims: Claims = JSON.parse(Buffer.from(payload, 'base64url').toString())
  return typeof claims.exp === 'number' && claims.exp * 1000 <= Date.now() ? null : claims
}

/** The keys of this service: one for every page, and one that may do everything. They are no tokens, as on the hosted service. */
export function keysOf(secret: string) {
  const key = (kind: string) => `sb_${kind}_${signature(secret, kind).toString('base64url')}`
  return { anonKey: key('publishable'), serviceKey: key('secret') }
}

/** What the token of a user says, or the key that stands in its place while nobody is signed in. */
export function readTokenOrKey(secret: string, text: string): Claims | null {
  const { anonKey, serviceKey } = keysOf(secret)
  if (text === anonKey) return { role: 'anon' }
  return text === serviceKey ? { role: 'service_role' } : readToken(secret, text)
}

function encode(value: Claims): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url')
}

function signature(secret: string, content: string): Buffer {
  return createHmac('sha256', secret).update(content).digest()
}
