import type { Session } from '@supabase/supabase-js'
import { useEffect, useState } from 'react'
import { supabase } from '../backend/client'
import { recall, remember } from '../remember'

/** In a tab, when a recovery link opened it. On the device, when a recovery ended last. */
const RECOVERY_KEY = 'erp_recovery'

/** Whether a new password is due in this tab, also after its page was loaded anew, as phones do by themselves. */
function isRecoveryTab(): boolean {
  const isLink = `${window.location.hash}${window.location.search}`.includes('type=recovery')
  if (isLink) remember(RECOVERY_KEY, String(Date.now()), 'tab')
  return isLink || Number(recall(RECOVERY_KEY, 'tab')) > Number(recall(RECOVERY_KEY))
}

const tellRecoveryEnded = () => remember(RECOVERY_KEY, String(Date.now()))

/** Leaves only the path in the address, without a step in the history. */
function clearAddress(): void {
  window.history.replaceState(window.history.state, '', window.location.pathname)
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
  const [recovering, setRecovering] = useState(isRecoveryTab)

  useEffect(() => {
    let open = true
    supabase.auth.getSession().then(
      ({ data }) => {
        if (!open) return
        setSession(data.session)
        if (data.session) return
        setRecovering(false)
        remember(RECOVERY_KEY, null, 'tab')
        if (window.location.hash.includes('type=recovery')) clearAddress()
      },
      () => {}, // An auth event settles it later.
    )
    // Every tab hears of a recovery. It is the business of the one that the link opened.
    const { data } = supabase.auth.onAuthStateChange((event, current) => {
      if (event === 'SIGNED_OUT') {
        setRecovering(false)
        tellRecoveryEnded()
      }
      setSession(current)
    })
    const follow = ({ key }: StorageEvent) => key === RECOVERY_KEY && setRecovering(false)
    window.addEventListener('storage', follow)
    return () => {
      open = false
      data.subscription.unsubscribe()
      window.removeEventListener('storage', follow)
    }
  }, [])

  function endRecovery() {
    setRecovering(false)
    tellRecoveryEnded()
    clearAddress()
  }

  return { session, setSession, recovering, endRecovery }
}
