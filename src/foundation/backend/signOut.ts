import { supabase } from './client'

/** Ends the session, or forgets it on this device at least when the service can't be reached. */
export async function signOut(): Promise<void> {
  const { error } = await supabase.auth.signOut()
  if (!error) return
  for (const key of Object.keys(localStorage)) {
    if (/^sb-.+-auth-token/.test(key)) localStorage.removeItem(key)
  }
}
