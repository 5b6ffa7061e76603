import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { VouchersPanel } from './VouchersPanel'
import { issueVoucher, voidVoucher } from './voucherPostings'

export function VouchersMount() {
  const { isAdmin, access, actorName } = useWorkspace()
  return (
    <VouchersPanel
      settings={useCompanySettings()}
      canVoid={isAdmin}
      canRefund={access.approvals.includes('finance')}
      onIssue={voucher => issueVoucher({ ...voucher, created_by: actorName })}
      onVoid={voidVoucher}
    />
  )
}
