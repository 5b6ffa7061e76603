import { useCallback } from 'react'
import { useCompanySettings, useKeptTable, useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { listState } from '../../foundation/backend/useTenantTable'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../useItems'
import { TransfersPanel } from './TransfersPanel'
import { transferRegister, transferSteps } from './transferSteps'
import { useTravellingStock } from './useTravellingStock'

export function TransfersMount() {
  const { actorName } = useWorkspace()
  const confirms = useStore(tenantContext, ({ trf }) => trf)
  const transfers = useKeptTable(transferRegister)
  const items = useItems()
  const { rows: warehouses } = useSharedTable('warehouses')
  const settings = useCompanySettings()

  const { holdFrom, rows, loading } = transfers
  const { inTransit } = useTravellingStock(rows, !loading)
  const showPeriod = useCallback(
    ({ from }: DateRange) => holdFrom(from ? `${from.slice(0, 4)}-01-01` : undefined),
    [holdFrom],
  )
  return (
    <TransfersPanel
      transfers={rows}
      {...listState(transfers)}
      onPeriod={showPeriod}
      items={items}
      warehouses={warehouses}
      settings={settings}
      confirms={confirms}
      inTransit={inTransit}
      steps={transferSteps}
      user={actorName}
    />
  )
}
