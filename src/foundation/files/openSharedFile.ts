import { supabase } from '../backend/client'
import { tenantContext } from '../backend/tenantContext'
import { showToast } from '../kit/notices/toasts'
import { openWindow } from '../paper/printWindow'
import { signedSharedFileUrl } from './sharedFiles'

/**
 * Opens a stored file in a window of its own, or tells that it couldn't. A browser opens one only while the user's press
 * lasts, so it is there before the link is.
 */
export async function openSharedFile(path: string | null, failed: string): Promise<void> {
  const opened = openWindow()
  try {
    const link = await signedSharedFileUrl(supabase, path, tenantContext.get().id)
    if (!opened) throw new Error('no window')
    opened.location.href = link
  } catch (error) {
    console.warn('file:', error)
    opened?.close()
    showToast(failed)
  }
}
