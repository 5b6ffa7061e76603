import { Refusal } from '../_shared/serveUsers.ts'
import { base64 } from './certificateRequest.ts'

const SHORTEST_SECRET = 32

/**
 * Seals texts with the secret of the function's settings, by AES-GCM: twelve random bytes, then what they made of the text.
 * `place` says whose it is; a sealed text that is moved elsewhere opens no more.
 */
export async function openVault(): Promise<(text: string, place: string) => Promise<string>> {
  const secret = Deno.env.get('ZATCA_KEY_SECRET') ?? ''
  if (secret.length < SHORTEST_SECRET) throw new Refusal('vault_not_configured', 503)
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(secret))
  const key = await crypto.subtle.importKey('raw', digest, 'AES-GCM', false, ['encrypt'])
  return async (text, place) => {
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const additionalData = new TextEncoder().encode(place)
    const sealed = await crypto.subtle.encrypt(
      { name: 'AES-GCM', iv, additionalData },
      key,
      new TextEncoder().encode(text),
    )
    return base64(new Uint8Array([...iv, ...new Uint8Array(sealed)]))
  }
}
