import type { Plugin } from 'vite'

/** Parts of the backend's client that no page uses, and what it still asks of them when it is made. */
const UNUSED: Record<string, string> = {
  // Listens for changes. The client hands it each new token.
  '@supabase/realtime-js': 'export class RealtimeClient { setAuth() {} }',
  // Catalogues of analytics.
  'iceberg-js': 'export class IcebergRestCatalog {}',
  // Signing in by a passkey, and by the wallet of a cryptocurrency.
  './lib/webauthn': `export class WebAuthnApi {}
    export const webAuthnAbortService = {}, browserSupportsWebAuthn = () => false
    export let createCredential, getCredential, deserializeCredentialCreationOptions, deserializeCredentialRequestOptions,
      serializeCredentialCreationResponse, serializeCredentialRequestResponse`,
  './lib/web3/ethereum': 'export let createSiweMessage, fromHex, getAddress, toHex',
}

/** Keeps them out of the pages: an eighth of the script that each start loads. */
export function lightClient(): Plugin {
  const prefix = '\0unused:'
  return {
    name: 'light-client',
    apply: 'build',
    enforce: 'pre',
    resolveId: id => (Object.hasOwn(UNUSED, id) ? prefix + id : undefined),
    load: id => (id.startsWith(prefix) ? UNUSED[id.slice(prefix.length)] : undefined),
  }
}
