/*
 * Connects the follow-ups screen to its surroundings: the customer register, today's date and the
 * worker's name go in, and a request for the leads opens the 'leads' tab.
 */
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { useRegister } from '../../foundation/records/useRegister'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { FollowUpsPanel } from './FollowUpsPanel'

export function FollowUpsMount({ openTab }: Pick<HubScreenProps, 'openTab'>) {
  const { actorName } = useWorkspace()
  const customers = useRegister('customers')
  return <FollowUpsPanel customers={customers} today={todayISO()} user={actorName} onLeads={() => openTab('leads')} />
}
