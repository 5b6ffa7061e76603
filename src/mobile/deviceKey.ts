/** What a phone keeps of its activation. The key signs, and can't be read. */
export interface DeviceIdentity {
  deviceId: string
  /** The employee's. */
  name: string
  privateKey: CryptoKey
}

/** A call as it is sent. The signature covers `p` as the text that it is. */
export interface SignedCall {
  device_id: string
  /** The phone's clock in milliseconds. */
  ts: number
  nonce: string
  action: string
  p: string
  sig: string
}

const CURVE = { name: 'ECDSA', namedCurve: 'P-256' }
const SIGNATURE = { name: 'ECDSA', hash: 'SHA-256' }

const utf8 = (text: string) => new TextEncoder().encode(text)
const hex = (bytes: Uint8Array): string => Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
export const toBase64 = (bytes: ArrayBuffer | Uint8Array): string => btoa(String.fromCharCode(...new Uint8Array(bytes)))
export const fromBase64 = (text: string) => Uint8Array.from(atob(text), character => character.charCodeAt(0))

/** A new key for this phone, with the half that the server gets. */
export async function makeDeviceKey(): Promise<{ privateKey: CryptoKey; publicKeyB64: string }> {
  const pair = await crypto.subtle.generateKey(CURVE, false, ['sign', 'verify'])
  return { privateKey: pair.privateKey, publicKeyB64: toBase64(await crypto.subtle.exportKey('spki', pair.publicKey)) }
}

export const makeNonce = (): string => hex(crypto.getRandomValues(new Uint8Array(16)))

async function signedText({ device_id, ts, nonce, action, p }: Omit<SignedCall, 'sig'>) {
  const digest = hex(new Uint8Array(await crypto.subtle.digest('SHA-256', utf8(p))))
  return utf8([device_id, ts, nonce, action, digest].join('.'))
}

export async function signedCall(identity: DeviceIdentity, action: string, params: object = {}): Promise<SignedCall> {
  const call = { device_id: identity.deviceId, ts: Date.now(), nonce: makeNonce(), action, p: JSON.stringify(params) }
  const signature = await crypto.subtle.sign(SIGNATURE, identity.privateKey, await signedText(call))
  return { ...call, sig: toBase64(signature) }
}

/** Whether the phone with this public key signed the call, as it stands. */
export async function isSignedBy(publicKeyB64: string, { sig, ...call }: SignedCall): Promise<boolean> {
  const key = await crypto.subtle.importKey('spki', fromBase64(publicKeyB64), CURVE, false, ['verify'])
  return crypto.subtle.verify(SIGNATURE, key, fromBase64(sig), await signedText(call))
}
