import { callMobileApi } from '../callMobileApi'
import { fromBase64, toBase64 } from '../deviceKey'
import { isNativeApp, nativePlugin } from '../native/bridge'

/** Shows the server that the owner of this phone was there. */
export type BioProof =
  | { challenge: string; native: true; signature: string }
  | { challenge: string; authenticator_data: string; client_data: string; signature: string }

interface Challenge {
  challenge: string
  /** Whether the company asks this employee for a proof. Refusals say it too. */
  required: boolean
  credential_id?: string
}

const PATIENCE_MS = 60_000

const utf8 = (text: string) => new TextEncoder().encode(text)
const toBase64Url = (bytes: ArrayBuffer): string =>
  toBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
const fromBase64Url = (text: string) => fromBase64(text.replaceAll('-', '+').replaceAll('_', '/'))

const askChallenge = (purpose: 'register' | 'assert') => callMobileApi<Challenge>('bio_challenge', { purpose })

/** Whether this phone can tell its owner from others. */
export async function fingerprintAvailable(): Promise<boolean> {
  try {
    if (isNativeApp()) return (await nativePlugin('NavoBio').available()).available === true
    return await PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable()
  } catch {
    return false
  }
}

/** Why the phone gave no signature, as a key of `BIO_ERROR_TEXTS`. */
function bioFailureKind(failure: unknown): 'cancelled' | 'key_invalidated' | 'no_key' | 'failed' {
  const { name, code, message } = Object(failure)
  const reason = String(code || message)
  if (name === 'NotAllowedError' || /cancel/i.test(reason)) return 'cancelled'
  return reason === 'key_invalidated' || reason === 'no_key' ? reason : 'failed'
}

/**
 * Makes a key that opens by this phone's own check, and gives the server its public half. Where it is `optional`, only if
 * the phone can and the company asks for it. Gives 'ok', 'already', or why there is none.
 */
export async function registerFingerprint(optional = false): Promise<string> {
  if (optional && !(await fingerprintAvailable())) return 'unsupported'
  const asked = await askChallenge('register')
  if (!asked.ok) return asked.error === 'bio_already_registered' ? 'already' : asked.error || 'failed'
  if (optional && !asked.required) return 'skipped'

  let key: object
  try {
    key = await (isNativeApp() ? makeNativeKey(asked.challenge) : makeCredential(asked.challenge))
  } catch (failure) {
    return bioFailureKind(failure) === 'cancelled' ? 'cancelled' : 'failed'
  }
  const kept = await callMobileApi('bio_register', key)
  return kept.ok ? 'ok' : kept.error || 'failed'
}

/** The proof that goes with a check-in or check-out; none where the company asks for none. */
export async function fingerprintProof(): Promise<{ status: string; bio?: BioProof }> {
  let asked = await askChallenge('assert')
  if (!asked.ok && asked.error !== 'bio_not_registered') return { status: asked.error || 'failed' }
  if (!asked.required) return { status: 'ok' }
  if (!(await fingerprintAvailable())) return { status: 'unsupported' }
  if (!asked.ok) {
    const registered = await registerFingerprint()
    if (registered !== 'ok' && registered !== 'already') return { status: registered }
    asked = await askChallenge('assert')
    if (!asked.ok) return { status: asked.error || 'failed' }
    if (!asked.required) return { status: 'ok' }
  }
  try {
    return { status: 'ok', bio: await (isNativeApp() ? signNatively(asked.challenge) : signByCredential(asked)) }
  } catch (failure) {
    return { status: bioFailureKind(failure) }
  }
}

async function makeNativeKey(challenge: string): Promise<object> {
  const made = await nativePlugin('NavoBio').register({ challenge, title: 'ربط بصمتك بهذا الجوال' })
  return { challenge, native: true, public_key: made.publicKey, signature: made.signature }
}

async function signNatively(challenge: string): Promise<BioProof> {
  const { signature } = await nativePlugin('NavoBio').sign({ challenge, title: 'إثبات الحضور' })
  return { challenge, native: true, signature }
}

/** Makes a key in the phone's own authenticator, which asks for its owner each time. */
export async function newCredential(challenge: Uint8Array<ArrayBuffer>) {
  const credential = await navigator.credentials.create({
    publicKey: {
      challenge,
      rp: { name: 'NAVO ERP' },
      user: { id: crypto.getRandomValues(new Uint8Array(16)), name: 'employee', displayName: 'Employee' },
      pubKeyCredParams: [
        { type: 'public-key', alg: -7 },
        { type: 'public-key', alg: -257 },
      ],
      attestation: 'none',
      authenticatorSelection: {
        authenticatorAttachment: 'platform',
        userVerification: 'required',
        residentKey: 'discouraged',
      },
      timeout: PATIENCE_MS,
    },
  })
  return credential as PublicKeyCredential & { response: AuthenticatorAttestationResponse }
}

/** Uses such a key, and fails when its owner isn't there. */
export async function confirmCredential(challenge: Uint8Array<ArrayBuffer>, id: Uint8Array<ArrayBuffer>) {
  const assertion = await navigator.credentials.get({
    publicKey: {
      challenge,
      allowCredentials: [{ type: 'public-key', id }],
      userVerification: 'required',
      timeout: PATIENCE_MS,
    },
  })
  return assertion as PublicKeyCredential & { response: AuthenticatorAssertionResponse }
}

async function makeCredential(challenge: string): Promise<object> {
  const { rawId, response } = await newCredential(utf8(challenge))
  return {
    challenge,
    credential_id: toBase64Url(rawId),
    attestation: toBase64Url(response.attestationObject),
    client_data: toBase64Url(response.clientDataJSON),
  }
}

async function signByCredential({ challenge, credential_id = '' }: Challenge): Promise<BioProof> {
  const { response } = await confirmCredential(utf8(challenge), fromBase64Url(credential_id))
  return {
    challenge,
    authenticator_data: toBase64Url(response.authenticatorData),
    client_data: toBase64Url(response.clientDataJSON),
    signature: toBase64Url(response.signature),
  }
}
