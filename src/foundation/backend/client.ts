import { createClient } from '@supabase/supabase-js'
import type { Database } from './schema'

declare global {
  interface Window {
    /** The local backend writes its own address and key into the pages that it serves. */
    __NAVO_BACKEND__?: { url: string; anonKey: string }
  }
}

/** Where the backend is: for workers, which have no page to read it from. */
export const backendAddress = window.__NAVO_BACKEND__ ?? {
  url: import.meta.env.VITE_SUPABASE_URL,
  anonKey: import.meta.env.VITE_SUPABASE_ANON_KEY,
}

/** The one way to the backend. */
export const supabase = createClient<Database>(backendAddress.url, backendAddress.anonKey)
