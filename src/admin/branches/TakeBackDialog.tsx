import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { useLanguage } from '../../foundation/text/language'
import { branchText } from './texts'

interface TakeBackDialogProps {
  title: string
  /** What becomes of the money. */
  text: string
  /** False or null when it stays. */
  onConfirm: () => Promise<unknown>
  onClose: () => void
}

/** Asks before money that was booked is taken back. */
export function TakeBackDialog({ title, text, onConfirm, onClose }: TakeBackDialogProps) {
  const { lang } = useLanguage()
  return (
    <Modal open title={title} onClose={onClose}>
      <Form id="take-back" danger recordName={null} onSave={onConfirm} saveLabel={branchText(lang, 'take_back')}>
        <p className="text-slate-700">{text}</p>
      </Form>
    </Modal>
  )
}
