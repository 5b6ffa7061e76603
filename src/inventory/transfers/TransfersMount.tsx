import { useCallback } from 'react'
import { useServerPage } from '../../foundation/backend/serverPages'
import { useCompanySettings, useKeptTable, useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { listState } from '../../foundation/backend/useTenantTable'
import type { DateRange } from '../../foundation/lists/periods'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../useItems'
import { TransfersPanel } from './TransfersPanel'
import { readInTransit, transferRegister, transferSteps } from './transferSteps'

const ALL = {}

export function TransfersMount() {
  const { actorName } = useWorkspace()
  const confirms = useStore(tenantContext, ({ trf }) => trf)
  const transfers = useKeptTable(transferRegister)
  const items = useItems()
  const { rows: warehouses } = useSharedTable('warehouses')
  const settings = useCompanySettings()

  const { holdFrom, rows, loading } = transfers
  const inTransit = useServerPage(readInTransit, ALL, {
    ...{ size: 1000, enabled: confirms === true && !loading, version: rows },
  })
  const showPeriod = useCallback(
    ({ from }: DateRange) => holdFrom(from ? `${from.slice(0, 4)}-01-01` : undefined),
    [holdFrom],
  )
  return (
    <TransfersPanel
      transfers={rows}
      {...listState(transfers)}
      onPeriod={showPeriod}
      {...{ items, warehouses, settings, confirms }}
      inTransit={inTransit.rows}
      steps={transferSteps}
      user={actorName}
    />
  )
}
