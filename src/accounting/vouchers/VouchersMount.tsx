import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { VouchersPanel } from './VouchersPanel'
import { issueVoucher, voidVoucher } from './voucherPostings'

export function VouchersMount() {
  const { isAdmin, actorName } = useWorkspace()
  return (
    <VouchersPanel
      settings={useCompanySettings()}
      canVoid={isAdmin}
      onIssue={voucher => issueVoucher({ ...voucher, created_by: actorName })}
      onVoid={voidVoucher}
    />
  )
}
