import { paySupplier, takeBackPayment } from '../../accounting/payments'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { PayablesPanel } from './PayablesPanel'

export function PayablesMount() {
  const { access, actorName } = useWorkspace()
  return (
    <PayablesPanel
      ready={useStore(tenantContext, ({ pay }) => pay === true)}
      canPay={access.approvals.includes('finance')}
      onPay={(payment, how) => paySupplier(payment, actorName, how)}
      onTakeBack={takeBackPayment}
    />
  )
}
