import { createClient, isAuthRetryableFetchError } from '@supabase/supabase-js'
import { recall, remember } from '../remember'
import { backendAddress } from './address'
import type { Database } from './schema'
import { ACTIVE_STAFF_KEY } from './tenantContext'

/** False for pages that were built without its address. They can say so only if the client isn't made of nothing. */
export const hasBackend = Boolean(backendAddress.url && backendAddress.anonKey)

/** Tells the tables' interface who that is, for the audit log. */
const fetchAsEmployee: typeof fetch = (address, options) => {
  const employee = recall(ACTIVE_STAFF_KEY, 'tab')
  if (!employee || !String(address).includes('/rest/v1/')) return fetch(address, options)
  const headers = new Headers(options?.headers)
  headers.set('x-employee', employee)
  return fetch(address, { ...options, headers })
}

const bearer = (token: string) => `Bearer ${token}`

/** Whoever finds the session refused meanwhile waits for the same. */
let renewing: Promise<void> | undefined
/** What came of the last renewal, and when. If that is refused within a minute, the session isn't at fault. */
let renewed: string | undefined
let renewedAt = 0

/** Renews the session, or forgets it on this device when the service doesn't know it any more. */
async function renewSession(): Promise<void> {
  const { data, error } = await supabase.auth.refreshSession()
  renewed = data.session?.access_token
  renewedAt = performance.now()
  if (error && !isAuthRetryableFetchError(error) && error.status !== 429)
    await supabase.auth.signOut({ scope: 'local' })
}

/** The token to use instead of one that was refused. */
async function tokenAfter(refused: string | null): Promise<string | undefined> {
  const current = async () => (await supabase.auth.getSession()).data.session?.access_token
  if (renewed && refused === bearer(renewed) && performance.now() - renewedAt < 60_000) return
  const token = await current()
  if (!token || refused !== bearer(token)) return token
  renewing ??= renewSession().finally(() => {
    renewing = undefined
  })
  await renewing
  return renewed && (await current())
}

const SESSION_ENDED_KEY = 'erp_session_ended'

/** Whether the service ended this device's session by itself, as a new password does on all other devices. */
export const wasSessionEnded = (): boolean => recall(SESSION_ENDED_KEY) !== null
export const forgetSessionEnd = () => remember(SESSION_ENDED_KEY, null)

function noteSessionEnd(address: string, { ok, status }: Response): void {
  if (!address.includes('/auth/v1/token')) return
  if (ok) forgetSessionEnd()
  else if (address.includes('refresh_token') && status < 500 && status !== 429) remember(SESSION_ENDED_KEY, '1')
}

/** Asks once more with a new session when the old one isn't taken any more. */
const fetchSignedIn: typeof fetch = async (address, options) => {
  const answer = await fetchAsEmployee(address, options)
  noteSessionEnd(String(address), answer)
  if (answer.status !== 401 || !/\/(rest|storage)\/v1\//.test(String(address))) return answer
  const headers = new Headers(options?.headers)
  const token = await tokenAfter(headers.get('authorization'))
  if (!token) return answer
  headers.set('authorization', bearer(token))
  return fetchAsEmployee(address, { ...options, headers })
}

/** The one way to the backend. */
export const supabase = createClient<Database>(
  hasBackend ? backendAddress.url : 'http://backend.invalid',
  backendAddress.anonKey || 'none',
  { global: { fetch: fetchSignedIn } },
)
