/*
 * Connects the campaigns panel to the workspace: today's date, the current actor's name and the
 * focused id become its props.
 */
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { CampaignsPanel } from './CampaignsPanel'

export function CampaignsMount({ focus }: Pick<HubScreenProps, 'focus'>) {
  const { actorName } = useWorkspace()
  return <CampaignsPanel today={todayISO()} user={actorName} openId={focus} />
}
