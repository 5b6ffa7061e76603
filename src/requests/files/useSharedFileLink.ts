import { supabase } from '../../foundation/backend/client'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useAnswer } from '../../foundation/backend/useAnswer'
import { signedSharedFileUrl } from '../../foundation/files/sharedFiles'

/** A link to a stored file, for as long as it is looked at. */
export function useSharedFileLink(path: string | null | undefined): { link: string | null; failed: boolean } {
  const link = useAnswer(path || undefined, wanted =>
    signedSharedFileUrl(supabase, wanted, tenantContext.get().id).catch(() => null),
  )
  return { link: link ?? null, failed: link === null }
}
