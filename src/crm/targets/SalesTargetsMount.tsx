/*
 * Connects the sales targets screen to its data. The chosen month drives the report, and a save
 * goes through the shared table actions, wrapped in form work that notes what a colleague changed
 * meanwhile. The report is then read again before the save resolves, so the table has the new
 * figures by the time it clears what was typed.
 */
import { useState } from 'react'
import { beginWork } from '../../foundation/backend/formWork'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useFigures } from '../../foundation/backend/useFigures'
import { formText } from '../../foundation/forms/formTexts'
import { showToast } from '../../foundation/kit/notices/toasts'
import { isOwn } from '../../foundation/records/isOwn'
import { useStore } from '../../foundation/store'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { SalesTargetsTab } from './SalesTargetsTab'
import type { TargetValues } from './salesTargets'

const { insertRow, updateRow } = sharedTables.sales_targets.actions

export function SalesTargetsMount() {
  const { access, acting } = useWorkspace()
  const { lang } = useLanguage()
  // Just an explicit false switches the screen off; a plan that isn't known yet counts as ready.
  const planReady = useStore(tenantContext, ({ plan }) => plan !== false)
  // The first seven characters of an ISO date are its month: 2026-04-15 gives 2026-04.
  const [period, setPeriod] = useState(() => todayISO().slice(0, 7))
  const { figures, failed, retry } = useFigures('sales_targets_report', { p_period: period })

  async function save({ id, ...target }: TargetValues) {
    const { period, owner_name } = target
    // The figures on screen are what the user started from. They are the basis for telling his own
    // change from a colleague's.
    const shown = figures?.rows.find(({ targetId }) => targetId === id)
    const row = { id, period, owner_name, target_amount: shown?.target, commission_pct: shown?.commissionPct }
    // Targets are typed where they stand, with no form around that would tell what a colleague changed.
    const work = beginWork({ row })
    const saves = work.start()
    // Someone with sales but no target has a null id, so the first save inserts a row and later
    // ones update it. The work is ended in finally, also when the save fails.
    const saved = Boolean(await (id ? updateRow(id, target) : insertRow(target)).finally(saves))
    const isMet = work.met.length > 0
    if (isMet) showToast(formText(lang, 'met'))
    // A clash reloads too, so that the colleague's value appears. After any other failure the
    // report is left as it was.
    if (saved || isMet) await retry()
    return saved
  }

  return (
    <SalesTargetsTab
      period={period}
      planReady={planReady}
      onPeriod={setPeriod}
      report={figures}
      onRetry={failed ? retry : undefined}
      canEdit={access.approvals.includes('finance')}
      isMe={name => isOwn(acting, null, name)}
      onSave={save}
    />
  )
}
