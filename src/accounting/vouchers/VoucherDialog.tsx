import type { ComponentProps } from 'react'
import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { openWindow, printInWindow } from '../../foundation/paper/printWindow'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { useWorkspace } from '../../foundation/workspace'
import { NewVoucher } from './NewVoucher'
import { VOUCHER_WINDOW, voucherPaper } from './printVoucher'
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
          // A browser opens windows only while the press lasts.
          const paper = print ? openWindow(VOUCHER_WINDOW) : undefined
          const issued = await issueVoucher({ ...voucher, created_by: actorName })
          if (!issued) {
            paper?.close()
            return null
          }
          showToast(`✅ ${voucherText(lang, 'issued')}: ${ltr(issued.number ?? '')}`, 'success')
          if (paper) printInWindow(paper, voucherPaper(issued, settings, lang))
          else if (print) showToast(voucherText(lang, 'not_printed'))
          onIssued?.()
          return issued
        }}
      />
    </Modal>
  )
}
