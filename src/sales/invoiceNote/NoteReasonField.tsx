import { FieldLabel } from '../../foundation/kit/FieldLabel'
import { inputCls } from '../../foundation/kit/theme'
import { isNoteReason } from '../../foundation/tax/noteDrafts'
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
    <FieldLabel label={`${t('note_reason')} *`}>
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
      <span className={`mt-1 block text-xs ${isNoteReason(value) ? 'text-slate-500' : 'text-rose-700'}`}>
        {t('note_reason_required')}
      </span>
    </FieldLabel>
  )
}
