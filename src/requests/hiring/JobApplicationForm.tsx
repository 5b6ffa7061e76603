/*
 * A dialog with three text fields for one position. The fields live in local state, and on saving
 * they are trimmed and handed to onSave, which does the writing, so this component knows neither
 * the table nor the id of the vacancy. Contact and note are optional and become null when blank: a
 * note of two spaces is sent as null, while " call me " is sent as "call me". The import of
 * './texts' binds no name and is there for what that module does when it loads.
 */
import { useState } from 'react'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import './texts'

interface JobApplicationFormProps {
  /**
   * Only shown in the title; the caller keeps track of which vacancy is meant.
   */
  jobTitle: string
  /** Tells whether it was sent. */
  onSave: (application: { applicant_name: string; contact: string | null; note: string | null }) => Promise<boolean>
  onClose: () => void
}

/** Recommends somebody for a position, or applies for it. */
export function JobApplicationForm({ jobTitle, onSave, onClose }: JobApplicationFormProps) {
  const { t } = useLanguage()
  // Also given to Form as the record's name, untrimmed, while the saved value is trimmed.
  const [name, setName] = useState('')
  const [contact, setContact] = useState('')
  const [note, setNote] = useState('')
  return (
    <Modal
      open
      title={
        <>
          {t('vac_apply')} — <bdi>{jobTitle}</bdi>
        </>
      }
      onClose={onClose}
    >
      <Form
        id="apply"
        recordName={name}
        saveLabel={t('vac_submit_app')}
        onSave={() =>
          onSave({ applicant_name: name.trim(), contact: contact.trim() || null, note: note.trim() || null })
        }
      >
        <p className="mb-4 text-slate-600 text-sm">{t('vac_apply_hint')}</p>
        <FieldLabel label={t('vac_applicant')}>
          <input
            data-testid="apply-name"
            required
            value={name}
            onChange={({ target }) => setName(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={t('vac_contact')}>
          <input
            data-testid="apply-contact"
            dir="ltr"
            value={contact}
            onChange={({ target }) => setContact(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={t('vac_note')}>
          <textarea
            data-testid="apply-note"
            rows={3}
            value={note}
            onChange={({ target }) => setNote(target.value)}
            className={inputCls}
          />
        </FieldLabel>
      </Form>
    </Modal>
  )
}
