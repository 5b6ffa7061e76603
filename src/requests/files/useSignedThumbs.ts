import { useEffect } from 'react'
import { supabase } from '../../foundation/backend/client'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { signedSharedFileUrls } from '../../foundation/files/sharedFiles'
import { createStore, useStore } from '../../foundation/store'

/** Links last ten minutes; none is used in its last one. */
const KEPT_MS = 9 * 60_000

const links = createStore<Record<string, string | undefined>>({})
const signedAt = new Map<string, number>()

/** Links to stored pictures by their paths, as they arrive. All of a list are asked for at once, and kept for the page. */
export function useSignedThumbs(paths: readonly (string | null | undefined)[]): Record<string, string | undefined> {
  const wanted = paths.filter(Boolean).join('|')
  useEffect(() => {
    const now = performance.now()
    const missing = wanted
      .split('|')
      .filter(path => path && now - (signedAt.get(path) ?? Number.NEGATIVE_INFINITY) > KEPT_MS)
    if (missing.length === 0) return
    for (const path of missing) signedAt.set(path, now)
    signedSharedFileUrls(supabase, missing, tenantContext.get().id).then(found => {
      links.set(found)
      // The next who shows the others asks again.
      for (const path of missing) if (!found[path]) signedAt.delete(path)
    })
  }, [wanted])
  return useStore(links, known => known)
}
