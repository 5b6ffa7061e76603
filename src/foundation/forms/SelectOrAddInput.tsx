import { X } from 'lucide-react'
import { useState } from 'react'
import { iconBtnCls, inputCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { shownName } from '../text/storedNames'

const ADD = '__new__'

interface OptionGroup {
  label: string
  options: readonly string[]
}

interface SelectOrAddInputProps {
  value: string
  onChange: (text: string) => void
  options: readonly (string | OptionGroup)[]
  /** The last entry, which lets another value be typed. Without it only what is known can be chosen. */
  addLabel?: string
  placeholder?: string
  /** Asks for the new value, where that is another question than the choice. */
  newPlaceholder?: string
  required?: boolean
  testId?: string
}

const optionOf = (value: string) => (
  <option key={value} value={value}>
    {shownName(value)}
  </option>
)

/** A choice from what is known already, or a new value. */
export function SelectOrAddInput(props: SelectOrAddInputProps) {
  const { value, onChange, options, addLabel, placeholder, newPlaceholder = placeholder, required, testId } = props
  const { t } = useLanguage()
  const isKnown = options.some(option => (typeof option === 'string' ? [option] : option.options).includes(value))
  const [typing, setTyping] = useState(value !== '' && !isKnown && addLabel !== undefined)
  const [justOpened, setJustOpened] = useState(false)

  const turn = (toTyping: boolean) => {
    setTyping(toTyping)
    setJustOpened(toTyping)
    onChange('')
  }

  if (!typing) {
    return (
      <select
        data-testid={testId}
        required={required}
        value={value}
        onChange={({ target }) => (target.value === ADD ? turn(true) : onChange(target.value))}
        className={inputCls}
      >
        <option value="" disabled>
          {placeholder}
        </option>
        {/* Set from elsewhere on the form. */}
        {value !== '' && !isKnown && optionOf(value)}
        {options.map(option =>
          typeof option === 'string' ? (
            optionOf(option)
          ) : (
            <optgroup key={option.label} label={option.label}>
              {option.options.map(optionOf)}
            </optgroup>
          ),
        )}
        {addLabel !== undefined && <option value={ADD}>➕ {addLabel}</option>}
      </select>
    )
  }
  return (
    <span className="flex items-center gap-1">
      <input
        // Only after the choice to type: a form that opens with such a value keeps its own focus.
        // biome-ignore lint/a11y/noAutofocus: the user just asked for this field
        autoFocus={justOpened}
        data-testid={testId}
        required={required}
        value={value}
        placeholder={newPlaceholder}
        onChange={({ target }) => onChange(target.value)}
        className={inputCls}
      />
      <button
        type="button"
        data-testid={testId && `${testId}-list`}
        aria-label={t('close')}
        onClick={() => turn(false)}
        className={iconBtnCls}
      >
        <X aria-hidden className="size-4" />
      </button>
    </span>
  )
}
