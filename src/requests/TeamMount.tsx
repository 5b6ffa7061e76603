import { useState } from 'react'
import type { Meeting } from '../foundation/backend/schema'
import { useSignedIn } from '../foundation/collaboration/useSignedIn'
import { moduleScreen } from '../foundation/kit/screens/moduleScreen'
import { DialogBoundary } from '../foundation/kit/screens/ScreenBoundary'
import { useWorkspace } from '../foundation/workspace'
import { MeetingAlerts } from './meetings/MeetingAlerts'
import { useMeetings } from './meetings/useMeetings'
import { serviceTime } from './messenger/teamNews'

const MeetingRoom = moduleScreen(() => import('./meetings/MeetingRoom'), 'MeetingRoom', null)
const MeetingScheduler = moduleScreen(() => import('./meetings/MeetingScheduler'), 'MeetingScheduler', null)
const Messenger = moduleScreen(() => import('./messenger/Messenger'), 'Messenger', null)

interface TeamMountProps {
  writing: boolean
  onWritten: () => void
  planning: boolean
  onPlanned: () => void
  joined: Meeting | null
  onLeave: () => void
}

/** How colleagues reach each other on every screen: messages, and the meetings that run or begin soon. */
export function TeamMount({ writing, onWritten, planning, onPlanned, joined, onLeave }: TeamMountProps) {
  const me = useSignedIn()
  const { joinMeeting } = useWorkspace()
  const { meetings, createMeeting } = useMeetings()
  // It stays once it was opened, with what was typed and not sent.
  const [hasWritten, setHasWritten] = useState(writing)
  if (writing && !hasWritten) setHasWritten(true)
  return (
    <>
      {/* Somebody else at the screen finds nothing of what was typed. */}
      {hasWritten && (
        <DialogBoundary key={me.id} open={writing} onClose={onWritten}>
          <Messenger open={writing} onClose={onWritten} />
        </DialogBoundary>
      )}
      <MeetingAlerts meetings={meetings ?? []} me={me} clock={serviceTime} onJoin={joinMeeting} />
      {planning && (
        <DialogBoundary onClose={onPlanned}>
          <MeetingScheduler me={me} clock={serviceTime} onSave={createMeeting} onClose={onPlanned} />
        </DialogBoundary>
      )}
      {joined && (
        <DialogBoundary onClose={onLeave}>
          <MeetingRoom meeting={joined} onClose={onLeave} />
        </DialogBoundary>
      )}
    </>
  )
}
