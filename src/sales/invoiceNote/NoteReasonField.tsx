import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'

interface NoteReasonFieldProps {
  value: string
  onChange: (reason: string) => void
}

/** Why an invoice is corrected. */
export function NoteReasonField({ value, onChange }: NoteReasonFieldProps) {
  const { t } = useLanguage()
  return (
    <FieldLabel label={t('note_reason')} hint={t('note_reason_required')}>
      <textarea
        data-testid="note-reason"
        required
        minLength={5}
        rows={2}
        placeholder={t('note_reason_ph')}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        className={inputCls}
      />
    </FieldLabel>
  )
}
