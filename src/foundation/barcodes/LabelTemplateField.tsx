/*
 * Offers the label templates in a select whose value stays with the parent: the chosen id goes out
 * through onChange and comes back as value.
 */
import { FieldLabel } from '../forms/FieldLabel'
import { inputCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { LABEL_TEMPLATES } from './labels'
import { labelText } from './labelTexts'

interface LabelTemplateFieldProps {
  /**
   * The id of a template, such as 'std'; the names shown change with the language, the ids don't.
   */
  value: string
  onChange: (templateId: string) => void
  testId: string
  className?: string
}

/** Which roll is in the label printer. */
export function LabelTemplateField({ value, onChange, testId, className }: LabelTemplateFieldProps) {
  const { lang } = useLanguage()
  return (
    <FieldLabel label={labelText(lang, 'template')} className={className}>
      <select data-testid={testId} value={value} onChange={({ target }) => onChange(target.value)} className={inputCls}>
        {LABEL_TEMPLATES.map(({ id, name }) => (
          <option key={id} value={id}>
            {name[lang]}
          </option>
        ))}
      </select>
    </FieldLabel>
  )
}
