import { useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { signedSharedFileUrl } from '../../foundation/files/sharedFiles'

/** A link to a stored file, for as long as it is looked at. */
export function useSharedFileLink(path: string | null | undefined): { link: string | null; failed: boolean } {
  const [answer, setAnswer] = useState<{ path: string; link: string | null }>()
  useEffect(() => {
    if (!path) return
    let latest = true
    const take = (link: string | null) => latest && setAnswer({ path, link })
    signedSharedFileUrl(supabase, path, tenantContext.get().id).then(take, () => take(null))
    return () => {
      latest = false
    }
  }, [path])
  const isKnown = !!path && answer?.path === path
  return { link: isKnown ? answer.link : null, failed: isKnown && !answer.link }
}
