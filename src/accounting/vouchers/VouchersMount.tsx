import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { VouchersPanel } from './VouchersPanel'
import { voidVoucher } from './voucherPostings'

export function VouchersMount() {
  return <VouchersPanel settings={useCompanySettings()} canVoid={useWorkspace().isAdmin} onVoid={voidVoucher} />
}
