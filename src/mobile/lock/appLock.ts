/*
 * Keeps a PIN lock for the app in local storage and decides whether somebody gets in. One record
 * holds the salt, the hash and the optional biometric; a second one counts the wrong PINs and
 * holds the end of a wait. Setting a PIN comes first, since a biometric can only be added to an
 * existing lock. A right PIN, a new PIN and a successful biometric check all put the counter back
 * to its start.
 */
import { readLocalJson, remember, writeLocalJson } from '../../foundation/remember'
import { fromBase64, toBase64 } from '../deviceKey'
import { confirmCredential, newCredential } from '../fingerprint/fingerprint'
import { isNativeApp, nativePlugin } from '../native/bridge'

interface AppLockRecord {
  salt: string
  h: string
  /** What else opens the app: the Android app's own check, or a key of the phone's authenticator. */
  bio: string | null
}
interface AppLockState {
  /** Wrong PINs since the last right one. */
  fails: number
  /** Until when no PIN is taken. */
  until: number
}

const LOCK_KEY = 'navo-lock'
const STATE_KEY = 'navo-lock-state'
const FRESH: AppLockState = { fails: 0, until: 0 }
const WAIT_MS = 5 * 60_000
const TRIES_BEFORE_WAIT = 5
const TRIES_BEFORE_WIPE = 10
const ROUNDS = 150_000
const TITLE = 'فتح التطبيق'

const random = (length: number) => crypto.getRandomValues(new Uint8Array(length))

const readLock = () => readLocalJson<AppLockRecord | null>(LOCK_KEY, null)
/**
 * Nothing stored, or a stored null, counts as no wrong PINs and no wait.
 */
const readState = () => readLocalJson<AppLockState | null>(STATE_KEY, null) ?? FRESH
const saveState = (state: AppLockState) => writeLocalJson(STATE_KEY, state)

export function lockStatus(): { enabled: boolean; bio: boolean } {
  const lock = readLock()
  return { enabled: lock !== null, bio: Boolean(lock?.bio) }
}

/**
 * Takes four to six of the digits 0 to 9; Arabic-Indic digits don't match.
 */
export const isValidPin = (pin: string): boolean => /^[0-9]{4,6}$/.test(pin)

/** Slow on purpose: whoever copies the phone's storage can't try all PINs at once. */
async function hashPin(pin: string, salt: Uint8Array<ArrayBuffer>): Promise<string> {
  // The PIN's bytes are the key material for PBKDF2, which yields 256 bits, kept as base64 text to
  // be compared as a string.
  const key = await crypto.subtle.importKey('raw', new TextEncoder().encode(pin), 'PBKDF2', false, ['deriveBits'])
  return toBase64(
    await crypto.subtle.deriveBits({ name: 'PBKDF2', hash: 'SHA-256', salt, iterations: ROUNDS }, key, 256),
  )
}

export async function setAppPin(pin: string): Promise<boolean> {
  if (!isValidPin(pin)) return false
  const salt = random(16)
  // Each PIN gets a new salt, so the same PIN set twice gives another hash. The biometric outlives
  // a change of PIN.
  writeLocalJson(LOCK_KEY, { salt: toBase64(salt), h: await hashPin(pin, salt), bio: readLock()?.bio ?? null })
  saveState(FRESH)
  return true
}

export function clearAppLock(): void {
  remember(LOCK_KEY, null)
  remember(STATE_KEY, null)
}

/** After five wrong PINs there is a wait, after ten the phone forgets whose it is. */
export async function checkAppPin(pin: string): Promise<'ok' | 'wait' | 'bad' | 'wiped'> {
  const lock = readLock()
  if (!lock) return 'ok'
  // Stands before the hashing, so a try during the wait is neither checked nor counted.
  if (Date.now() < readState().until) return 'wait'
  if (isValidPin(pin) && (await hashPin(pin, fromBase64(lock.salt))) === lock.h) {
    saveState(FRESH)
    return 'ok'
  }
  // A PIN of the wrong form counts as a failure too, but costs no hashing. The counter is read
  // again here, after the hash has been awaited.
  const fails = readState().fails + 1
  // The fifth failure starts a wait. The tenth is also a multiple of five, but reports 'wiped'
  // instead; the lock record is left to the caller.
  const waits = fails < TRIES_BEFORE_WIPE && fails % TRIES_BEFORE_WAIT === 0
  saveState({ fails, until: waits ? Date.now() + WAIT_MS : 0 })
  return fails >= TRIES_BEFORE_WIPE ? 'wiped' : waits ? 'wait' : 'bad'
}

export const lockSecondsLeft = (): number => Math.max(0, Math.ceil((readState().until - Date.now()) / 1000))
/**
 * Counts down to the next limit: 4 failures leave 1, and 5 leave 5 again.
 */
export const pinAttemptsLeft = (): number => TRIES_BEFORE_WAIT - (readState().fails % TRIES_BEFORE_WAIT)

/** Lets the phone's own check open the app as well. */
export async function enableLockBiometric(): Promise<boolean> {
  const lock = readLock()
  if (!lock) return false
  try {
    const bio = await (isNativeApp()
      ? nativePlugin('NavoBio')
          .confirm({ title: TITLE })
          .then(() => 'native')
      : newCredential(random(32)).then(({ rawId }) => toBase64(rawId)))
    // Reached only when the check held. The app stores the word 'native', a browser the id of the
    // new credential, which unlocking needs to ask for the same one.
    writeLocalJson(LOCK_KEY, { ...lock, bio })
    return true
  } catch {
    return false
  }
}

export async function unlockWithBiometric(): Promise<boolean> {
  const bio = readLock()?.bio
  if (!bio) return false
  try {
    if (isNativeApp()) await nativePlugin('NavoBio').confirm({ title: TITLE })
    else await confirmCredential(random(32), fromBase64(bio))
  } catch {
    return false
  }
  // Ends a running wait as well.
  saveState(FRESH)
  return true
}

export function disableLockBiometric(): void {
  const lock = readLock()
  if (lock) writeLocalJson(LOCK_KEY, { ...lock, bio: null })
}
