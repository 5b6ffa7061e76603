import { useState } from 'react'
import { FieldLabel } from '../../foundation/kit/FieldLabel'
import { Form } from '../../foundation/kit/Form'
import { Modal } from '../../foundation/kit/Modal'
import { inputCls } from '../../foundation/kit/theme'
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
  const [reason, setReason] = useState('')

  async function send() {
    await onOpen(reason.trim())
    return false
  }

  return (
    <Modal open title={paymentText(lang, 'open_drawer')} onClose={onClose}>
      <div data-testid="drawer-modal">
        <Form
          id="drawer"
          className="[&_button]:min-h-12"
          recordName={null}
          onSave={send}
          saveLabel={paymentText(lang, 'send')}
          saveTestId="drawer-send"
          incomplete={busy || reason.trim().length < MIN_REASON_LENGTH}
        >
          <FieldLabel label={paymentText(lang, 'reason')} hint={paymentText(lang, 'drawer_note')}>
            <input
              data-testid="drawer-reason"
              // biome-ignore lint/a11y/noAutofocus: the reason is all there is to type
              autoFocus
              value={reason}
              onChange={({ target }) => setReason(target.value)}
              className={`${inputCls} min-h-11`}
            />
          </FieldLabel>
        </Form>
      </div>
    </Modal>
  )
}
