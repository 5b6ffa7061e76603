import type { Meeting } from '../../foundation/backend/schema'
import { isMeetingLink } from '../../foundation/collaboration/meetings'

/** Takes the user to a meeting: into a room within the page, or to its service beside it. No other link is followed. */
export function joinMeeting({ provider, link }: Pick<Meeting, 'provider' | 'link'>, openRoom: () => void): void {
  if (!isMeetingLink(link)) return
  if (provider === 'jitsi') openRoom()
  else window.open(link.trim(), '_blank', 'noopener,noreferrer')
}
