import { forgetSessionEnd, supabase } from './client'

/**
 * Ends this device's session, or forgets it at least when the service can't be reached. Those of other devices go on: a
 * shop's desks and tills share a login.
 */
export async function signOut(): Promise<void> {
  forgetSessionEnd()
  const { error } = await supabase.auth.signOut({ scope: 'local' })
  if (!error) return
  for (const key of Object.keys(localStorage)) {
    if (/^sb-.+-auth-token/.test(key)) localStorage.removeItem(key)
  }
}
