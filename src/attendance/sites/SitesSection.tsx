/*
 * Stacks the list of work sites above the zone rules editor.
 */
import { WorkSitesPanel } from './WorkSitesPanel'
import { ZoneRulesEditor } from './ZoneRulesEditor'

export const SitesSection = () => (
  <div className="grid grid-cols-1 gap-6">
    <WorkSitesPanel />
    <ZoneRulesEditor />
  </div>
)
