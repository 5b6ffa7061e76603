import { FunctionsHttpError } from '@supabase/supabase-js'
import { supabase } from '../../foundation/backend/client'
import type { Meeting } from '../../foundation/backend/schema'
import { newJitsiRoomLink } from '../../foundation/collaboration/meetings'
import type { TextKey } from '../../foundation/text/dictionary'

const FAULTS: Record<string, TextKey> = {
  zoom_not_configured: 'mt_err_zoom_not_configured',
  daily_limit: 'mt_err_daily',
}

type NewMeeting = Pick<Meeting, 'provider' | 'title' | 'starts_at' | 'duration_min'>

/** Has the service make a link for a meeting. A Jitsi room needs nobody to make it, so that one comes in any case. */
export async function generateMeetingLink(meeting: NewMeeting): Promise<{ link: string } | { fault: TextKey }> {
  const { data, error } = await supabase.functions.invoke<{ link?: string }>('meetings-create', { body: meeting })
  if (data?.link) return { link: data.link }
  const code = error instanceof FunctionsHttpError ? await refusalCode(error.context) : ''
  if (meeting.provider === 'jitsi' && code !== 'daily_limit') return { link: newJitsiRoomLink() }
  return { fault: FAULTS[code] ?? 'mt_err_gen' }
}

async function refusalCode(answer: Response): Promise<string> {
  const refusal = await answer.json().catch(() => null)
  return String(refusal?.error ?? '')
}
