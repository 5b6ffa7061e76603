import { useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'

const WORKSPACE_KEY = 'navo_workspace_pref'

/** Whether the operator asked for the web app instead of the operator's console, in this tab. */
function staysInWorkspace(): boolean {
  try {
    if (new URLSearchParams(window.location.search).get('workspace') === '1') {
      sessionStorage.setItem(WORKSPACE_KEY, '1')
      return true
    }
    return sessionStorage.getItem(WORKSPACE_KEY) === '1'
  } catch {
    return new URLSearchParams(window.location.search).get('workspace') === '1'
  }
}

function forgetWorkspaceChoice(): void {
  try {
    sessionStorage.removeItem(WORKSPACE_KEY)
  } catch {
    // Nothing was kept then.
  }
}

/**
 * Whether the signed-in user operates the service; such a user is sent to the operator's console.
 * The user is undefined while the stored session is being read.
 */
export function usePlatformOwner(userId: string | null | undefined): boolean {
  const [ownerId, setOwnerId] = useState<string | null>(null)

  useEffect(() => {
    if (userId === null) return forgetWorkspaceChoice()
    if (!userId) return
    let current = true
    supabase.rpc('is_platform_owner').then(({ data, error }) => {
      if (!current || error || data !== true) return
      if (staysInWorkspace()) setOwnerId(userId)
      else window.location.replace('/owner.html')
    })
    return () => {
      current = false
    }
  }, [userId])

  return !!userId && ownerId === userId
}
