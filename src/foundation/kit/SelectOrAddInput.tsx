import { X } from 'lucide-react'
import { useState } from 'react'
import { useLanguage } from '../text/language'
import { iconBtnCls, inputCls } from './theme'

const ADD = '__new__'

interface SelectOrAddInputProps {
  value: string
  onChange: (text: string) => void
  options: readonly string[]
  /** The last entry, which lets another value be typed. */
  addLabel: string
  placeholder?: string
  testId?: string
}

/** A choice from what is known already, or a new value. */
export function SelectOrAddInput({ value, onChange, options, addLabel, placeholder, testId }: SelectOrAddInputProps) {
  const { t } = useLanguage()
  const [typing, setTyping] = useState(value !== '' && !options.includes(value))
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
        value={value}
        onChange={({ target }) => (target.value === ADD ? turn(true) : onChange(target.value))}
        className={inputCls}
      >
        <option value="" disabled>
          {placeholder}
        </option>
        {options.map(option => (
          <option key={option} value={option}>
            {option}
          </option>
        ))}
        <option value={ADD}>➕ {addLabel}</option>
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
        value={value}
        placeholder={placeholder}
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
