import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { MarketingPlansPanel } from './MarketingPlansPanel'

export function PlansMount() {
  const { actorName } = useWorkspace()
  return <MarketingPlansPanel today={todayISO()} user={actorName} />
}
