import { createClient } from '@supabase/supabase-js'
import { recall } from '../remember'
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

/** The one way to the backend. */
export const supabase = createClient<Database>(
  hasBackend ? backendAddress.url : 'http://backend.invalid',
  backendAddress.anonKey || 'none',
  { global: { fetch: fetchAsEmployee } },
)
