import { useCallback } from 'react'
import { useCompanySettings, useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import type { ListedStocktake } from './jsonColumns'
import { StocktakePanel } from './StocktakePanel'
import { stocktakeSteps } from './stocktakeSteps'

const NONE: ListedStocktake[] = []

export function StocktakeMount() {
  const { access, actorName } = useWorkspace()
  const exists = useTableExists('stocktakes')
  const { rows: items, refresh } = useSharedTable('inventory')
  const { rows: warehouses } = useSharedTable('warehouses')
  const settings = useCompanySettings()
  const { figures, failed, retry } = useFigures('stocktake_list', {})
  const changed = useCallback(
    (stock?: boolean) => {
      retry()
      if (stock) refresh()
    },
    [retry, refresh],
  )
  return (
    <StocktakePanel
      exists={exists}
      stocktakes={figures ?? NONE}
      loading={!figures && !failed}
      onRetry={failed ? retry : undefined}
      items={items}
      warehouses={warehouses}
      settings={settings}
      today={todayISO()}
      user={actorName}
      canApprove={access.approvals.includes('warehouse')}
      steps={stocktakeSteps}
      onChanged={changed}
    />
  )
}
