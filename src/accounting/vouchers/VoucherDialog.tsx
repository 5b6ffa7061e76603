import type { ComponentProps } from 'react'
import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { useWorkspace } from '../../foundation/workspace'
import { NewVoucher } from './NewVoucher'
import { printVoucher } from './printVoucher'
import { voucherText } from './texts'
import type { VoucherForm } from './VoucherForm'
import { issueVoucher } from './voucherPostings'

interface VoucherDialogProps extends Pick<ComponentProps<typeof VoucherForm>, 'kind' | 'given'> {
  onIssued?: () => void
  onClose: () => void
}

/** Issues a voucher, on whichever screen it is needed. */
export function VoucherDialog({ kind, given, onIssued, onClose }: VoucherDialogProps) {
  const { lang } = useLanguage()
  const { access, actorName } = useWorkspace()
  const settings = useCompanySettings()
  return (
    <Modal open wide title={voucherText(lang, `new_${kind}`)} onClose={onClose}>
      <NewVoucher
        kind={kind}
        given={given}
        canRefund={access.approvals.includes('finance')}
        onIssue={async (voucher, print) => {
          const issued = await issueVoucher({ ...voucher, created_by: actorName })
          if (!issued) return null
          showToast(`✅ ${voucherText(lang, 'issued')}: ${ltr(issued.number ?? '')}`, 'success')
          if (print) printVoucher(issued, settings, lang)
          onIssued?.()
          return issued
        }}
      />
    </Modal>
  )
}
