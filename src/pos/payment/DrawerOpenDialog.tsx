import { Modal } from '../../foundation/kit/dialogs/Modal'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { useLanguage } from '../../foundation/text/language'
import { MIN_REASON_LENGTH } from '../pieces/texts'
import { paymentText } from './texts'

interface DrawerOpenDialogProps {
  busy: boolean
  /** Closes the dialog itself, whatever came of it. */
  onOpen: (reason: string) => unknown
  onClose: () => void
}

/** Opens the cash drawer without a sale, with a reason. */
export function DrawerOpenDialog({ busy, onOpen, onClose }: DrawerOpenDialogProps) {
  const { lang } = useLanguage()
  return (
    <Modal open title={paymentText(lang, 'open_drawer')} onClose={onClose}>
      <div data-testid="drawer-modal">
        <DecisionForm
          id="drawer"
          className="[&_button]:min-h-12"
          decisions={[{ key: 'send', label: paymentText(lang, 'send') }]}
          reasonLabel={paymentText(lang, 'reason')}
          reasonHint={paymentText(lang, 'drawer_note')}
          shortest={MIN_REASON_LENGTH}
          incomplete={busy}
          onDecide={async reason => {
            await onOpen(reason)
            return false
          }}
        />
      </div>
    </Modal>
  )
}
