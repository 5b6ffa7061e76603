import { supabase } from '../foundation/backend/client'
import { collaborationText } from '../foundation/collaboration/texts'
import { showToast } from '../foundation/kit/notices/toasts'
import { daySpan } from '../foundation/text/daySpan'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { storedLang } from '../foundation/text/language'

/** Tells whoever files or approves leave which other leave of the same person lies on these days. Each day counts once. */
export async function tellLeaveOverlap(p_request: string): Promise<void> {
  const { data } = await supabase.rpc('leave_overlaps', { p_request })
  if (!data || data.length === 0) return
  const days = data.map(days => daySpan(days, storedLang())).join(storedLang() === 'ar' ? '، ' : ', ')
  showToast(fillTemplate(collaborationText(storedLang(), 'leave_overlap'), { days }))
}
