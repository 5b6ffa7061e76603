/*
 * Asks for a date and then links a terminal's number to an employee from that date on, through the
 * `att_link_number` call. The outer component only words the title and frames the modal, while the
 * inner form keeps the date and saves it. A failed call is told and goes no further; after a good
 * one the caller's `onChanged` runs first and the toast follows.
 */
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import type { TerminalNumber } from '../storedDays'
import { terminalText } from './texts'

interface HolderDialogProps {
  number: TerminalNumber
  /** The name of its terminal. */
  device: string
  /** Whose it is from now on. */
  id: string
  name: string
  onChanged: () => void
  onClose: () => void
}

/** Asks since when a number is somebody's: what it pressed before that stays with whoever had it. */
export function HolderDialog({ number, device, onClose, ...holder }: HolderDialogProps) {
  const { lang } = useLanguage()
  const title = fillTemplate(terminalText(lang, 'passes_on'), { number: number.device_user_id, device })
  return (
    <Modal open title={title} onClose={onClose}>
      <HolderForm number={number} {...holder} />
    </Modal>
  )
}

function HolderForm({ number, id, name, onChanged }: Omit<HolderDialogProps, 'device' | 'onClose'>) {
  const { lang } = useLanguage()
  // Starts empty and the field is `required`, so the date is a deliberate answer and not a preset
  // one.
  const [since, setSince] = useState('')

  async function save() {
    const { data, error } = await supabase.rpc('att_link_number', {
      p_device: number.device_id,
      p_number: number.device_user_id,
      p_employee: id,
      p_since: since,
    })
    // Returning here keeps `onChanged` and the success toast from running for a link that wasn't
    // made.
    if (error) {
      tellFailure(error)
      return null
    }
    onChanged()
    // A count above zero picks the wording about days: 3 gives 'days_gone' with n = 3, while 0 or
    // null gives 'linked'.
    const told = terminalText(lang, data ? 'days_gone' : 'linked')
    showToast(fillCounts(told, { n: data ?? 0, name, number: number.device_user_id }), 'success')
    return true
  }

  return (
    <Form id="holder" recordName={null} onSave={save} saveLabel={terminalText(lang, 'link_now')}>
      <FieldLabel
        label={fillTemplate(terminalText(lang, 'since_when'), { name })}
        hint={terminalText(lang, 'since_hint')}
      >
        <DateInput
          required
          data-testid="holder-since"
          value={since}
          onChange={({ target }) => setSince(target.value)}
        />
      </FieldLabel>
    </Form>
  )
}
