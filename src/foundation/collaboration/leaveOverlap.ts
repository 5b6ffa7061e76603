import { supabase } from '../backend/client'
import { showToast } from '../kit/toasts'
import { daySpan } from '../text/daySpan'
import { fillTemplate } from '../text/fillTemplate'
import { storedLang } from '../text/language'
import { collaborationText } from './texts'

/** Tells whoever files or approves leave which other leave of the same person lies on these days. Each day counts once. */
export async function tellLeaveOverlap(p_request: string): Promise<void> {
  const { data } = await supabase.rpc('leave_overlaps', { p_request })
  if (!data || data.length === 0) return
  const days = data.map(days => daySpan(days, storedLang())).join(storedLang() === 'ar' ? '، ' : ', ')
  showToast(fillTemplate(collaborationText(storedLang(), 'leave_overlap'), { days }))
}
