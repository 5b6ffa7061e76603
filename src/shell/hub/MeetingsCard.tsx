import { Plus, Video, X } from 'lucide-react'
import { useState } from 'react'
import type { Meeting } from '../../foundation/backend/schema'
import { canManageRecord } from '../../foundation/collaboration/canManageRecord'
import { HubDataCard, HubEmptyState, ShowMoreList } from '../../foundation/collaboration/cards'
import { formatHubMoment } from '../../foundation/collaboration/hubDates'
import { isMeetingLink, meetingState } from '../../foundation/collaboration/meetings'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { moduleScreen } from '../../foundation/kit/screens/moduleScreen'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { useMeetings } from '../../requests/meetings/useMeetings'
import { serviceTime } from '../../requests/messenger/teamNews'

const MeetingDetailDialog = moduleScreen(
  () => import('../../requests/meetings/MeetingDetailDialog'),
  'MeetingDetailDialog',
  null,
)

const buttonCls = `${secondaryBtnCls} ${compactBtnCls} shrink-0`

/** The coming meetings of whoever works now. */
export function MeetingsCard() {
  const { t, lang } = useLanguage()
  const { openScheduler, joinMeeting } = useWorkspace()
  const me = useSignedIn()
  const { meetings, changeMeeting, cancelMeeting } = useMeetings()
  const [opened, setOpened] = useState<Meeting | null>(null)

  const now = serviceTime()
  const coming = (meetings ?? []).filter(meeting => ['upcoming', 'live'].includes(meetingState(meeting, now)))
  // It stays open when its time runs out: somebody may be prolonging it.
  const shown = coming.find(({ id }) => id === opened?.id) ?? opened
  const row = (meeting: Meeting) => {
    const { id, title, emergency, starts_at, link } = meeting
    return (
      <div key={id} data-testid={`meeting-${id}`} className="flex items-center gap-2 py-2 text-sm leading-6">
        <button
          type="button"
          data-testid={`meeting-open-${id}`}
          onClick={() => setOpened(meeting)}
          className="min-w-0 grow cursor-pointer rounded-lg px-2 py-1 text-start hover:bg-slate-50"
        >
          <span className="block break-words font-medium text-slate-900">
            {emergency && '🚨 '}
            <bdi>{title}</bdi>
          </span>
          <span className="text-slate-600 text-xs">
            <bdi>{formatHubMoment(starts_at, lang)}</bdi>
            {meetingState(meeting, now) === 'live' && (
              <strong className="font-semibold text-rose-700"> · {t('mt_live')}</strong>
            )}
          </span>
        </button>
        {isMeetingLink(link) && (
          <button type="button" data-testid={`join-${id}`} onClick={() => joinMeeting(meeting)} className={buttonCls}>
            <Video aria-hidden className="size-3.5" />
            {t('mt_join')}
          </button>
        )}
        {canManageRecord(me, meeting) && (
          <RowConfirmButton
            testId={`meeting-cancel-${id}`}
            label={t('ss_mt_cancel_meeting')}
            icon={X}
            onConfirm={() => cancelMeeting(meeting)}
          />
        )}
      </div>
    )
  }

  return (
    <HubDataCard
      testId="card-meetings"
      title={t('mt_card')}
      icon={Video}
      about="news"
      state={{ loading: !meetings, failed: false, retry: () => {} }}
      action={
        me.approvalDepts.length > 0 && (
          <button type="button" data-testid="meeting-new" onClick={openScheduler} className={buttonCls}>
            <Plus aria-hidden className="size-3.5" />
            {t('mt_new')}
          </button>
        )
      }
    >
      {coming.length === 0 ? (
        <HubEmptyState
          text={t('mt_none')}
          hint={me.approvalDepts.length > 0 ? t('ss_mt_hint') : undefined}
          art="meetings/meeting"
        />
      ) : (
        <ShowMoreList items={coming} limit={4} testId="mt-more">
          {row}
        </ShowMoreList>
      )}
      {shown && (
        <MeetingDetailDialog
          meeting={shown}
          canManage={canManageRecord(me, shown)}
          onSave={changeMeeting}
          onCancel={cancelMeeting}
          onJoin={joinMeeting}
          onClose={() => setOpened(null)}
        />
      )}
    </HubDataCard>
  )
}
