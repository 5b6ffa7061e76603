declare global {
  interface Window {
    /** The local backend writes its own address and key into the pages that it serves. */
    __NAVO_BACKEND__?: { url: string; anonKey: string }
  }
}

/** Where the backend is: for pages and workers that do without its client. */
export const backendAddress = window.__NAVO_BACKEND__ ?? {
  url: import.meta.env.VITE_SUPABASE_URL,
  anonKey: import.meta.env.VITE_SUPABASE_ANON_KEY,
}
