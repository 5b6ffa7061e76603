import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'

interface NoteReasonFieldProps {
  value: string
  onChange: (reason: string) => void
  rows?: number
  testId?: string
}

/** Why an invoice is corrected. */
export function NoteReasonField({ value, onChange, rows = 2, testId = 'note-reason' }: NoteReasonFieldProps) {
  const { t } = useLanguage()
  return (
    <FieldLabel label={t('note_reason')} hint={t('note_reason_required')}>
      <textarea
        data-testid={testId}
        required
        minLength={5}
        rows={rows}
        placeholder={t('note_reason_ph')}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        className={inputCls}
      />
    </FieldLabel>
  )
}
