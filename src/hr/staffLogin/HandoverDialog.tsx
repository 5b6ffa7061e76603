import { Modal } from '../../foundation/kit/dialogs/Modal'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { HandoverNote } from './HandoverNote'
import { staffLoginText } from './texts'

export interface Handover {
  name: string
  password: string
}

/** Shows a password that was saved with its employee. Nobody can read it later. */
export function HandoverDialog({ handover, onClose }: { handover: Handover; onClose: () => void }) {
  const { lang } = useLanguage()
  const title = fillTemplate(staffLoginText(lang, 'password_of'), { name: apart(handover.name) })
  return (
    <Modal open title={title} onClose={onClose}>
      <HandoverNote password={handover.password} />
    </Modal>
  )
}
