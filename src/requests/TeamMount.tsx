import type { Meeting } from '../foundation/backend/schema'
import { useSignedIn } from '../foundation/collaboration/useSignedIn'
import { useWorkspace } from '../foundation/workspace'
import { MeetingAlerts } from './meetings/MeetingAlerts'
import { MeetingRoom } from './meetings/MeetingRoom'
import { MeetingScheduler } from './meetings/MeetingScheduler'
import { useMeetings } from './meetings/useMeetings'
import { Messenger } from './messenger/Messenger'
import { serviceTime } from './messenger/teamNews'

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
  return (
    <>
      {/* Somebody else at the screen finds nothing of what was typed. */}
      <Messenger key={me.id} open={writing} onClose={onWritten} />
      <MeetingAlerts meetings={meetings ?? []} me={me} clock={serviceTime} onJoin={joinMeeting} />
      {planning && <MeetingScheduler me={me} onSave={createMeeting} onClose={onPlanned} />}
      {joined && <MeetingRoom meeting={joined} onClose={onLeave} />}
    </>
  )
}
