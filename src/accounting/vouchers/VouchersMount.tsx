import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { ReadOnlyNotice } from '../../foundation/kit/notices/ReadOnlyNotice'
import { useWorkspace } from '../../foundation/workspace'
import { VouchersPanel } from './VouchersPanel'
import { voidVoucher } from './voucherPostings'

export function VouchersMount() {
  const { isAdmin, access } = useWorkspace()
  return (
    <>
      <VouchersPanel settings={useCompanySettings()} canVoid={isAdmin} onVoid={voidVoucher} />
      {/* Whoever lacks this approval too is told so first, above. */}
      {access.approvals.includes('finance') && <ReadOnlyNotice takes={['admin']} className="mt-1" />}
    </>
  )
}
