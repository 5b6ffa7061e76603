import { fromBase64, toBase64 } from '../../../src/mobile/deviceKey.ts'
import { Refusal } from '../_shared/serveUsers.ts'

/** By what a phone proves that its owner holds it: a key of the app itself, or of the phone's own authenticator. */
export interface BioKey {
  /** Null: the app's own. */
  credential_id: string | null
  /** SubjectPublicKeyInfo in base64. */
  public_key: string
  alg: number
}

type Sent = Record<string, unknown>
// The hosted service's compiler is older than the type's own parameter.
type Bytes = ReturnType<typeof Uint8Array.from>

const ES256 = -7
const RS256 = -257
const PRESENT_AND_VERIFIED = 0b101
const HOLDS_KEY = 0b1000000

const utf8 = (text: string): Bytes => new TextEncoder().encode(text)
const sha256 = async (bytes: Bytes): Promise<Bytes> => new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
const isSame = (one: Bytes, other: Bytes): boolean => toBase64(one) === toBase64(other)

function bytesOf(value: unknown): Bytes {
  if (typeof value !== 'string') throw new Refusal('bio_invalid')
  try {
    return fromBase64(value.replaceAll('-', '+').replaceAll('_', '/'))
  } catch {
    throw new Refusal('bio_invalid')
  }
}

/** The key that a phone registers, once it has shown that it holds it. */
export async function readRegistration(sent: Sent): Promise<BioKey> {
  if (sent.native === true) {
    const key = { credential_id: null, public_key: String(sent.public_key), alg: ES256 }
    if (!(await isSigned(key, utf8(String(sent.challenge)), bytesOf(sent.signature)))) throw new Refusal('bio_invalid')
    return key
  }
  const host = await readClientData(sent, 'webauthn.create')
  const attestation = decode(bytesOf(sent.attestation))
  const data = attestation instanceof Map ? attestation.get('authData') : null
  if (!(data instanceof Uint8Array)) throw new Refusal('bio_invalid')
  await checkAuthenticator(data as Bytes, host)
  if (!(data[32] & HOLDS_KEY)) throw new Refusal('bio_invalid')
  const length = (data[53] << 8) + data[54]
  const credential = data.slice(55, 55 + length)
  if (!isSame(credential, bytesOf(sent.credential_id))) throw new Refusal('bio_invalid')
  return { credential_id: String(sent.credential_id), ...(await publicKeyOf(decode(data.slice(55 + length) as Bytes))) }
}

/** Checks the proof that goes with a check-in. Gives how often the key was used, 0 where it doesn't count. */
export async function checkProof(key: BioKey, sent: Sent): Promise<number> {
  if (key.credential_id === null) {
    if (!(await isSigned(key, utf8(String(sent.challenge)), bytesOf(sent.signature)))) throw new Refusal('bio_invalid')
    return 0
  }
  const host = await readClientData(sent, 'webauthn.get')
  const data = bytesOf(sent.authenticator_data)
  await checkAuthenticator(data, host)
  const signed = new Uint8Array([...data, ...(await sha256(bytesOf(sent.client_data)))])
  if (!(await isSigned(key, signed, bytesOf(sent.signature)))) throw new Refusal('bio_invalid')
  return new DataView(data.buffer).getUint32(33)
}

/** The host of the page that asked, if it asked for this very challenge. */
async function readClientData(sent: Sent, type: string): Promise<string> {
  try {
    const client = JSON.parse(new TextDecoder().decode(bytesOf(sent.client_data)))
    const asked = isSame(bytesOf(client.challenge), utf8(String(sent.challenge)))
    if (client.type === type && asked) return new URL(client.origin).hostname
  } catch {
    // What can't be read proves nothing.
  }
  throw new Refusal('bio_invalid')
}

async function checkAuthenticator(data: Bytes, host: string): Promise<void> {
  if (data.length < 37 || !isSame(data.slice(0, 32), await sha256(utf8(host)))) throw new Refusal('bio_invalid')
  if ((data[32] & PRESENT_AND_VERIFIED) !== PRESENT_AND_VERIFIED) throw new Refusal('bio_not_verified')
}

async function isSigned({ public_key, alg }: BioKey, signed: Bytes, signature: Bytes): Promise<boolean> {
  const scheme =
    alg === ES256
      ? { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' }
      : { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }
  try {
    const key = await crypto.subtle.importKey('spki', fromBase64(public_key), scheme, false, ['verify'])
    return await crypto.subtle.verify(scheme, key, alg === ES256 ? rawSignature(signature) : signature, signed)
  } catch {
    return false
  }
}

/** Key stores write the two numbers of a signature as DER, and the web wants them in 32 bytes each. */
function rawSignature(der: Bytes): Bytes {
  const raw = new Uint8Array(64)
  let at = 2
  for (const end of [32, 64]) {
    const length = der[at + 1]
    const number = der.slice(at + 2, at + 2 + length)
    const digits = number.slice(Math.max(0, length - 32))
    raw.set(digits, end - digits.length)
    at += 2 + length
  }
  return raw
}

/** A public key as authenticators write it (COSE). */
async function publicKeyOf(cose: unknown): Promise<Omit<BioKey, 'credential_id'>> {
  const part = (key: number): unknown => (cose instanceof Map ? cose.get(key) : undefined)
  const text = (key: number): string => {
    const bytes = part(key)
    if (!(bytes instanceof Uint8Array)) throw new Refusal('bio_invalid')
    return toBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
  }
  const alg = part(3)
  if (alg !== ES256 && alg !== RS256) throw new Refusal('bio_alg')
  const [jwk, scheme] =
    alg === ES256
      ? [
          { kty: 'EC', crv: 'P-256', x: text(-2), y: text(-3) },
          { name: 'ECDSA', namedCurve: 'P-256' },
        ]
      : [
          { kty: 'RSA', n: text(-1), e: text(-2) },
          { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' },
        ]
  const key = await crypto.subtle.importKey('jwk', jwk, scheme, true, ['verify']).catch(() => {
    throw new Refusal('bio_invalid')
  })
  return { public_key: toBase64(await crypto.subtle.exportKey('spki', key)), alg }
}

/** Reads CBOR, as far as authenticators write it: whole numbers, bytes, texts, lists and maps. */
function decode(bytes: Bytes): unknown {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  let at = 0
  function next(): unknown {
    const head = view.getUint8(at++)
    let size = head & 31
    if (size === 24) size = view.getUint8(at++)
    else if (size === 25) {
      size = view.getUint16(at)
      at += 2
    } else if (size === 26) {
      size = view.getUint32(at)
      at += 4
    } else if (size > 26) throw new Refusal('bio_invalid')
    switch (head >> 5) {
      case 0:
        return size
      case 1:
        return -1 - size
      case 2:
        at += size
        return bytes.slice(at - size, at)
      case 3:
        at += size
        return new TextDecoder().decode(bytes.slice(at - size, at))
      case 4:
        return Array.from({ length: Math.min(size, bytes.length) }, next)
      case 5:
        return new Map(Array.from({ length: Math.min(size, bytes.length) }, () => [next(), next()]))
      default:
        throw new Refusal('bio_invalid')
    }
  }
  try {
    return next()
  } catch {
    throw new Refusal('bio_invalid')
  }
}
