/*
 * Collects what the quotations screen needs from the workspace, the store and the registers, and
 * passes it to QuotationsTab, which does the rest.
 */
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useRegister } from '../../foundation/records/useRegister'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../../inventory/useItems'
import { usePriceLists } from '../../sales/usePriceLists'
import { QuotationsTab } from './QuotationsTab'

export function QuotationsMount() {
  const { isAdmin, actorName } = useWorkspace()
  // Only an explicit false counts as not ready; while the value is undefined the screen is shown
  // as usual.
  const ready = useStore(tenantContext, ({ p5a }) => p5a !== false)
  const customers = useRegister('customers')
  const items = useItems()
  const prices = usePriceLists()
  return (
    <QuotationsTab
      ready={ready}
      customers={customers}
      items={items}
      {...prices}
      canOverride={isAdmin}
      actor={actorName}
    />
  )
}
