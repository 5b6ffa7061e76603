import { verifyAuthenticationResponse, verifyRegistrationResponse } from '@simplewebauthn/server'
import {
  cose,
  decodeAttestationObject,
  decodeCredentialPublicKey,
  isoBase64URL,
  isoCBOR,
} from '@simplewebauthn/server/helpers'
import { fromBase64, toBase64 } from '../../../src/mobile/deviceKey.ts'
import { Refusal } from '../_shared/serveUsers.ts'

/** By what a phone proves that its owner holds it: a key of the app itself, or of the phone's own authenticator. */
export interface BioKey {
  /** Null: the app's own. */
  credential_id: string | null
  /** In base64: SubjectPublicKeyInfo, or what authenticators write (COSE). */
  public_key: string
  alg: number
}

type Sent = Record<string, unknown>
type Cbor = Parameters<typeof isoCBOR.encode>[0]

const ES256 = -7
const RS256 = -257

/** The key that a phone registers, once it has shown that it holds it. `origin` is that of the page which calls. */
export async function readRegistration(sent: Sent, origin: string | null): Promise<BioKey> {
  if (sent.native === true) {
    const public_key = String(sent.public_key)
    await checkAppSignature(public_key, sent)
    return { credential_id: null, public_key, alg: ES256 }
  }
  const { registrationInfo } = await readAnswer(() =>
    verifyRegistrationResponse({
      ...askedBy(origin, sent),
      requireUserVerification: false,
      response: {
        ...credentialOf(textOf(sent.credential_id)),
        response: {
          clientDataJSON: textOf(sent.client_data),
          attestationObject: withoutMaker(textOf(sent.attestation)),
        },
      },
    }),
  )
  if (!registrationInfo) throw new Refusal('bio_invalid')
  if (!registrationInfo.userVerified) throw new Refusal('bio_not_verified')
  const { id, publicKey } = registrationInfo.credential
  const alg = decodeCredentialPublicKey(publicKey).get(cose.COSEKEYS.alg)
  if (alg !== ES256 && alg !== RS256) throw new Refusal('bio_alg')
  return { credential_id: id, public_key: toBase64(publicKey), alg }
}

/** Checks the proof that goes with a check-in. Gives how often the key was used, 0 where it doesn't count. */
export async function checkProof(key: BioKey, sent: Sent, origin: string | null): Promise<number> {
  const id = key.credential_id
  if (id === null) {
    await checkAppSignature(key.public_key, sent)
    return 0
  }
  const { verified, authenticationInfo } = await readAnswer(async () =>
    verifyAuthenticationResponse({
      ...askedBy(origin, sent),
      requireUserVerification: false,
      // The database counts, where two calls can't come between each other.
      credential: { id, publicKey: await coseOf(key), counter: 0 },
      response: {
        ...credentialOf(id),
        response: {
          clientDataJSON: textOf(sent.client_data),
          authenticatorData: textOf(sent.authenticator_data),
          signature: textOf(sent.signature),
        },
      },
    }),
  )
  if (!verified) throw new Refusal('bio_invalid')
  if (!authenticationInfo.userVerified) throw new Refusal('bio_not_verified')
  return authenticationInfo.newCounter
}

/** What doesn't read as an answer to this very question proves nothing. */
async function readAnswer<Answer>(read: () => Promise<Answer>): Promise<Answer> {
  try {
    return await read()
  } catch {
    throw new Refusal('bio_invalid')
  }
}

const askedBy = (origin: string | null, { challenge }: Sent) => ({
  expectedChallenge: isoBase64URL.fromUTF8String(String(challenge)),
  expectedOrigin: String(origin),
  expectedRPID: new URL(String(origin)).hostname,
})

const credentialOf = (id: string) => ({ id, rawId: id, type: 'public-key' as const, clientExtensionResults: {} })

const textOf = (value: unknown): string => String(value).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')

/** Nobody asks who made the phone. To check what it says of that, its certificates would be asked for by their addresses. */
function withoutMaker(attestation: string): string {
  const authData = decodeAttestationObject(isoBase64URL.toBuffer(attestation)).get('authData')
  const parts = new Map<string, Cbor>([
    ['fmt', 'none'],
    ['attStmt', new Map()],
    ['authData', authData],
  ])
  return isoBase64URL.fromBuffer(isoCBOR.encode(parts))
}

/** Of authenticators that were registered before this was asked of them, the key is kept as SubjectPublicKeyInfo. */
async function coseOf({ public_key, alg }: BioKey): Promise<ReturnType<typeof isoCBOR.encode>> {
  const bytes = fromBase64(public_key)
  const isKeyInfo = bytes[0] === 0x30
  if (!isKeyInfo) return bytes
  const scheme = alg === ES256 ? { name: 'ECDSA', namedCurve: 'P-256' } : { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }
  const key = await crypto.subtle.importKey('spki', bytes, scheme, true, ['verify'])
  const jwk = await crypto.subtle.exportKey('jwk', key)
  const { COSECRV, COSEKEYS, COSEKTY } = cose
  const part = (name: 'x' | 'y' | 'n' | 'e'): [number, Cbor] => [COSEKEYS[name], isoBase64URL.toBuffer(jwk[name] ?? '')]
  const parts: [number, Cbor][] =
    alg === ES256
      ? [[COSEKEYS.kty, COSEKTY.EC2], [COSEKEYS.crv, COSECRV.P256], part('x'), part('y')]
      : [[COSEKEYS.kty, COSEKTY.RSA], part('n'), part('e')]
  return isoCBOR.encode(new Map([...parts, [COSEKEYS.alg, alg]]))
}

/** Checks what the app signed by its own key, which is always of one kind. */
async function checkAppSignature(publicKey: string, { challenge, signature }: Sent): Promise<void> {
  const held = await readAnswer(async () => {
    const curve = { name: 'ECDSA', namedCurve: 'P-256' }
    const key = await crypto.subtle.importKey('spki', fromBase64(publicKey), curve, false, ['verify'])
    const challenged = new TextEncoder().encode(String(challenge))
    const signed = rawSignature(isoBase64URL.toBuffer(textOf(signature)))
    return crypto.subtle.verify({ name: 'ECDSA', hash: 'SHA-256' }, key, signed, challenged)
  })
  if (!held) throw new Refusal('bio_invalid')
}

/** Key stores write the two numbers of a signature as DER, and the web wants them in 32 bytes each. */
function rawSignature(der: ReturnType<typeof fromBase64>): ReturnType<typeof fromBase64> {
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
