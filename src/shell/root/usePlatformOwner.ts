import { useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { recall, remember } from '../../foundation/remember'

const WORKSPACE_KEY = 'navo_workspace_pref'

/** Whether the operator asked for the web app instead of the operator's console, in this tab. */
function staysInWorkspace(): boolean {
  const asked = new URLSearchParams(window.location.search).get('workspace') === '1'
  if (asked) remember(WORKSPACE_KEY, '1', 'tab')
  return asked || recall(WORKSPACE_KEY, 'tab') === '1'
}

/**
 * Whether the signed-in user operates the service; such a user is sent to the operator's console.
 * The user is undefined while the stored session is being read.
 */
export function usePlatformOwner(userId: string | null | undefined): boolean {
  const [ownerId, setOwnerId] = useState<string | null>(null)

  useEffect(() => {
    if (userId === null) return remember(WORKSPACE_KEY, null, 'tab')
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
