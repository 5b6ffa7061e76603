/*
 * Joins the list of coming meetings with the ways to create, change and cancel one. Each write
 * goes through thenShow together with renewTeamNews and ends in a boolean for the caller. A
 * cancellation is an ordinary change of the status, so the row is kept.
 */
import { useMemo } from 'react'
import { thenShow } from '../../foundation/backend/lostAnswers'
import type { Meeting, NewRow } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { showToast } from '../../foundation/kit/notices/toasts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { renewTeamNews, useComingMeetings } from '../messenger/teamNews'
import { meetingText } from './texts'

const { insertRow, updateRow } = sharedTables.meetings.actions

/** The meetings to which whoever works now is invited, as far as they aren't over; null until they are known. */
export function useMeetings() {
  const { lang } = useLanguage()
  const meetings = useComingMeetings()
  // The object and its functions stay the same between renders until the meetings or the language
  // change.
  return useMemo(() => {
    const changeMeeting = ({ id }: Meeting, patch: Partial<Meeting>): Promise<boolean> =>
      thenShow(updateRow(id, patch), renewTeamNews)
    return {
      meetings,
      changeMeeting,
      async createMeeting(meeting: NewRow<'meetings'>): Promise<boolean> {
        // An insert doesn't answer with a boolean; null is the one result that counts as not
        // saved.
        return (await thenShow(insertRow(meeting), renewTeamNews)) !== null
      },
      async cancelMeeting(meeting: Meeting): Promise<boolean> {
        const cancelled = await changeMeeting(meeting, { status: 'cancelled' })
        // Success is announced only after a true answer.
        if (cancelled)
          showToast(fillTemplate(meetingText(lang, 'cancelled'), { title: apart(meeting.title) }), 'success')
        return cancelled
      },
    }
  }, [meetings, lang])
}
