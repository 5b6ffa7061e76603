/*
 * Shows a floating call for each meeting that meetingReminders picks for this person at the
 * present moment. A timer renews the time once a second, and the reminders and countdowns are
 * worked out from it at each render, so a call comes and goes without further bookkeeping. Joining
 * a meeting or closing its call adds a key to a dismissed list, which filters the reminders.
 */
import { Video, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { Meeting } from '../../foundation/backend/schema'
import { isMeetingLink, meetingCountdown, meetingReminders } from '../../foundation/collaboration/meetings'
import { compactBtnCls, iconBtnCls, primaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'

interface MeetingAlertsProps {
  meetings: Meeting[]
  me: { isAdmin: boolean; depts: readonly string[] }
  /** What time it is. */
  clock: () => number
  onJoin: (meeting: Meeting) => void
}

/** Whoever put a meeting away is called again once it has another time or title. */
const callOf = ({ id, starts_at, title }: Meeting): string => [id, starts_at, title].join('\n')

/** Calls people to the meetings that run or begin soon, until they join or put the call away. */
export function MeetingAlerts({ meetings, me, clock, onJoin }: MeetingAlertsProps) {
  const { t } = useLanguage()
  // The function itself is handed to useState, which calls it once for the first value.
  const [now, setNow] = useState(clock)
  // Kept in this component only, so calls that were put away can return after it is mounted anew.
  const [dismissed, setDismissed] = useState<string[]>([])
  // The effect depends on this boolean and not on the array, so a reloaded list of meetings
  // doesn't restart the timer.
  const awaited = meetings.length > 0

  // The clock has to be the same function from render to render. A new one each time would run the
  // effect again, which sets the time and starts another timer.
  useEffect(() => {
    if (!awaited) return
    // No timer runs while there are no meetings, so the stored time may be old by now. It is
    // renewed at once instead of after the first second.
    setNow(clock())
    const timer = setInterval(() => setNow(clock()), 1000)
    return () => clearInterval(timer)
  }, [awaited, clock])

  // Builds on the latest list, so two calls put away in quick succession are both kept.
  const dismiss = (meeting: Meeting) => setDismissed(known => [...known, callOf(meeting)])

  const reminders = meetingReminders(meetings, now, me).filter(({ meeting }) => !dismissed.includes(callOf(meeting)))
  if (reminders.length === 0) return null
  // The section spans the full width of the window, so it lets presses through to the page
  // beneath, and only the cards take them.
  return (
    <section
      data-testid="meeting-alerts"
      aria-label={t('mt_btn')}
      className="pointer-events-none fixed inset-x-0 top-15 z-15 grid justify-items-center gap-2 px-3 print:hidden"
    >
      {reminders.map(({ meeting, state, startsIn }) => {
        // Each part is padded to two digits: 0 hours, 4 minutes and 9 seconds read 00:04:09. A
        // meeting in the live state shows a text instead.
        const { h, m, s } = meetingCountdown(startsIn)
        // Changes only the colours and adds a sign before the title; it has no say here in which
        // meetings are called.
        const urgent = meeting.emergency
        // Only the title is a status region. With the countdown inside it, a screen reader could
        // announce a change every second.
        return (
          <div
            key={meeting.id}
            data-testid={`alert-${meeting.id}`}
            data-state={state}
            className={`pointer-events-auto flex w-full max-w-lg items-center gap-3 rounded-xl border-2 bg-white py-2 ps-3 pe-2 shadow-lg ${urgent ? 'border-[#E11D48]' : 'border-brand'}`}
          >
            <span
              className={`grid size-9 shrink-0 place-content-center rounded-lg text-white ${urgent ? 'bg-[#E11D48]' : 'bg-brand'} ${state === 'live' ? 'motion-safe:animate-pulse' : ''}`}
            >
              <Video aria-hidden className="size-5" />
            </span>
            <div className="min-w-0 grow text-sm">
              <p role="status" className="line-clamp-2 break-words font-semibold text-slate-900">
                {urgent && '🚨 '}
                <bdi>{meeting.title}</bdi>
              </p>
              <p data-testid={`alert-count-${meeting.id}`} className="text-slate-600">
                {state === 'live' ? (
                  t('mt_live')
                ) : (
                  <>
                    {t('mt_starts_in')}{' '}
                    <bdi dir="ltr" className="tabular-nums">
                      {[h, m, s].map(part => String(part).padStart(2, '0')).join(':')}
                    </bdi>
                  </>
                )}
              </p>
            </div>
            {isMeetingLink(meeting.link) && (
              <button
                type="button"
                data-testid={`alert-join-${meeting.id}`}
                onClick={() => {
                  onJoin(meeting)
                  // Joining puts the call away too, so it doesn't stay on the screen while the
                  // meeting runs.
                  dismiss(meeting)
                }}
                className={`${primaryBtnCls} ${compactBtnCls} shrink-0`}
              >
                {t('mt_join')}
              </button>
            )}
            <button
              type="button"
              data-testid={`alert-close-${meeting.id}`}
              aria-label={t('close')}
              onClick={() => dismiss(meeting)}
              className={iconBtnCls}
            >
              <X aria-hidden className="size-5" />
            </button>
          </div>
        )
      })}
    </section>
  )
}
