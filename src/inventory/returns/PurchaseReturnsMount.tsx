import { useMemo } from 'react'
import { useCompanySettings, useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../useItems'
import { PurchaseReturnsPanel } from './PurchaseReturnsPanel'

export function PurchaseReturnsMount() {
  const { access, actorName } = useWorkspace()
  const items = useItems()
  const { figures: warehouses } = useFigures('stocked_warehouses', {})
  const { rows: registered } = useSharedTable('suppliers')
  const { figures: accounts } = useFigures('supplier_balances', {})
  const suppliers = useMemo(() => {
    const ids = new Set(registered.map(({ id }) => id))
    const others = (accounts ?? []).filter(({ account }) => !ids.has(account))
    return [...registered, ...others.map(({ supplier }) => ({ name: supplier }))]
  }, [registered, accounts])
  return (
    <PurchaseReturnsPanel
      items={items}
      suppliers={suppliers}
      warehouses={warehouses ?? []}
      today={todayISO()}
      settings={useCompanySettings()}
      user={actorName}
      canApprove={access.approvals.includes('warehouse')}
    />
  )
}
