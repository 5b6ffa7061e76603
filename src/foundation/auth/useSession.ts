import type { Session } from '@supabase/supabase-js'
import { useEffect, useState } from 'react'
import { supabase } from '../backend/client'

const returnedFromRecovery = (): boolean => `${window.location.hash}${window.location.search}`.includes('type=recovery')

/** Leaves only the path in the address, without a step in the history. */
function clearAddress(): void {
  window.history.replaceState(null, '', window.location.pathname)
}

export interface SessionState {
  /** Undefined until the stored session was read. */
  session: Session | null | undefined
  setSession: (session: Session | null) => void
  /** A new password is due because the user came back by a recovery link. */
  recovering: boolean
  endRecovery: () => void
}

/** The session of this page, as stored and as the sign-in service reports it. */
export function useSession(): SessionState {
  const [session, setSession] = useState<Session | null | undefined>(undefined)
  const [recovering, setRecovering] = useState(returnedFromRecovery)

  useEffect(() => {
    let open = true
    supabase.auth.getSession().then(
      ({ data }) => {
        if (!open) return
        setSession(data.session)
        if (data.session) return
        setRecovering(false)
        if (window.location.hash.includes('type=recovery')) clearAddress()
      },
      () => {}, // An auth event settles it later.
    )
    const { data } = supabase.auth.onAuthStateChange((event, current) => {
      if (event === 'PASSWORD_RECOVERY') setRecovering(true)
      setSession(current)
    })
    return () => {
      open = false
      data.subscription.unsubscribe()
    }
  }, [])

  function endRecovery() {
    setRecovering(false)
    clearAddress()
  }

  return { session, setSession, recovering, endRecovery }
}
