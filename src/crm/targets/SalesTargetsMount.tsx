import { useState } from 'react'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useFigures } from '../../foundation/backend/useFigures'
import { useStore } from '../../foundation/store'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { SalesTargetsTab } from './SalesTargetsTab'
import type { TargetValues } from './salesTargets'

const { insertRow, updateRow } = sharedTables.sales_targets.actions

export function SalesTargetsMount() {
  const { access } = useWorkspace()
  const planReady = useStore(tenantContext, ({ plan }) => plan !== false)
  const [period, setPeriod] = useState(() => todayISO().slice(0, 7))
  const { figures, failed, retry } = useFigures('sales_targets_report', { p_period: period })

  async function save({ id, ...target }: TargetValues) {
    const saved = Boolean(await (id ? updateRow(id, target) : insertRow(target)))
    if (saved) await retry()
    return saved
  }

  return (
    <SalesTargetsTab
      {...{ period, planReady }}
      onPeriod={setPeriod}
      report={figures}
      onRetry={failed ? retry : undefined}
      canEdit={access.approvals.includes('finance')}
      onSave={save}
    />
  )
}
