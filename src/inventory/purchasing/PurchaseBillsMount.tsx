import { useCallback } from 'react'
import { useCompanySettings, useKeptTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { useRegister } from '../../foundation/records/useRegister'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../useItems'
import { PurchaseBillList } from './PurchaseBillList'
import { addPurchase, billRegister, cancelBill } from './purchaseSteps'

/** The bills as a view of their own, and as a tab of purchasing, which names them already. */
export function PurchaseBillsMount() {
  const { view } = useWorkspace().navigation
  const bills = useKeptTable(billRegister)
  const suppliers = useRegister('suppliers')
  const inventory = useItems()
  const settings = useCompanySettings()

  const { holdFrom } = bills
  const showPeriod = useCallback(
    ({ from }: DateRange) => holdFrom(from ? `${from.slice(0, 4)}-01-01` : undefined),
    [holdFrom],
  )
  return (
    <PurchaseBillList
      purchases={bills.rows}
      early={bills.early}
      {...listState(bills)}
      onPeriod={showPeriod}
      addPurchase={addPurchase}
      cancelBill={cancelBill}
      suppliers={suppliers}
      inventory={inventory}
      settings={settings}
      hideTitle={view !== 'purchases'}
    />
  )
}
