/*
 * Gives the leads list today's date, the worker's name and the function that converts a lead.
 */
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { convertLead } from './convertLead'
import { LeadsPanel } from './LeadsPanel'

export function LeadsMount() {
  const { actorName } = useWorkspace()
  return <LeadsPanel today={todayISO()} user={actorName} onConvert={convertLead} />
}
