import { CalendarDays, Eye, EyeOff, LockKeyhole } from 'lucide-react'
import { type AriaAttributes, type ChangeEvent, type ComponentProps, useRef, useState } from 'react'
import { isIsoDate } from '../text/dates'
import { useLanguage } from '../text/language'
import { toLatinDigits } from '../text/numbers'
import { useCaptionId } from './FieldLabel'
import { iconBtnCls, inputCls } from './theme'

/** What the fields hand to `onChange`: as much of a native event as callers read. */
export interface FieldChange {
  target: { value: string }
}

/** `className` is for the field's place on the form (width, margin); other attributes go to its text field. */
interface FieldProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: string | null | undefined
  onChange: (change: FieldChange) => void
  'data-testid'?: string
}

const isMonth = (text: string) => /^\d{4}-(0[1-9]|1[0-2])$/.test(text)
const isTime = (text: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(text)

/** The text of a field while it is typed. It follows the value whenever that changes. */
function useTypedText(value: string) {
  const [text, setText] = useState(value)
  const [followed, setFollowed] = useState(value)
  if (value !== followed) {
    setFollowed(value)
    setText(value)
  }
  return [text, setText] as const
}

/** The digits of a text. A date may be pasted as others write it, with its day first. */
function digitsOf(typed: string): string {
  const text = toLatinDigits(typed).trim()
  const [, day, month, year] = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})$/.exec(text) ?? []
  return year ? `${year}${month.padStart(2, '0')}${day.padStart(2, '0')}` : text.replace(/\D/g, '')
}

interface DigitsInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: string
  onText: (text: string) => void
  /** "0000-00-00": where the digits stand and what stands between them. */
  pattern: string
}

/** A text field that takes digits only and writes their separators itself. */
function DigitsInput({ onText, pattern, ...attributes }: DigitsInputProps) {
  const captionId = useCaptionId()

  const grouped = (digits: string) => {
    let text = ''
    let used = 0
    for (const place of pattern) {
      if (used === digits.length) break
      text += place === '0' ? digits[used++] : place
    }
    return text
  }

  const type = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const caret = target.selectionStart ?? target.value.length
    const before = grouped(digitsOf(target.value.slice(0, caret))).length
    // Written here and not by React, which would send the caret to the end while a digit in the middle is mended.
    target.value = grouped(digitsOf(target.value))
    target.setSelectionRange(before, before)
    onText(target.value)
  }

  return (
    <input
      dir="ltr"
      inputMode="numeric"
      autoComplete="off"
      maxLength={pattern.length}
      aria-labelledby={attributes['aria-label'] ? undefined : captionId}
      {...attributes}
      onChange={type}
      className={inputCls}
    />
  )
}

export function DateInput({ value, onChange, className = '', required, onBlur, ...attributes }: FieldProps) {
  const stored = value ?? ''
  const [text, setText] = useTypedText(stored)
  const picker = useRef<HTMLInputElement>(null)

  const isComplete = (typed: string) => isIsoDate(typed) || (typed === '' && !required)

  const enter = (typed: string) => {
    setText(typed)
    if (isComplete(typed)) onChange({ target: { value: typed } })
  }

  const openPicker = () => {
    try {
      picker.current?.showPicker()
    } catch {
      picker.current?.click()
    }
  }

  return (
    <span className={`relative block ltr:[&>input]:pr-10 rtl:[&>input]:pl-10 ${className}`}>
      <DigitsInput
        placeholder="YYYY-MM-DD"
        {...attributes}
        required={required}
        value={text}
        onText={enter}
        pattern="0000-00-00"
        onBlur={event => {
          if (!isComplete(text)) setText(stored)
          onBlur?.(event)
        }}
      />
      <input
        ref={picker}
        type="date"
        tabIndex={-1}
        aria-hidden
        disabled={attributes.disabled}
        value={isIsoDate(stored) ? stored : ''}
        onChange={event => enter(event.target.value)}
        className="pointer-events-none absolute inset-0 size-full opacity-0"
      />
      <button
        type="button"
        tabIndex={-1}
        aria-label="calendar"
        disabled={attributes.disabled || attributes.readOnly}
        onClick={openPicker}
        className={`${iconBtnCls} absolute end-1 top-1/2 -translate-y-1/2`}
      >
        <CalendarDays aria-hidden className="size-4" />
      </button>
    </span>
  )
}

export function MonthInput({ value, onChange, className = '', onBlur, ...attributes }: FieldProps) {
  const stored = value ?? ''
  const [text, setText] = useTypedText(stored)
  return (
    <span className={`block ${className}`}>
      <DigitsInput
        placeholder="YYYY-MM"
        {...attributes}
        value={text}
        pattern="0000-00"
        onText={typed => {
          setText(typed)
          if (isMonth(typed)) onChange({ target: { value: typed } })
        }}
        onBlur={event => {
          if (!isMonth(text)) setText(stored)
          onBlur?.(event)
        }}
      />
    </span>
  )
}

export function DateTimeInput({ value, onChange, className = '', required, ...attributes }: FieldProps) {
  const [date, storedTime = ''] = (value ?? '').split('T')
  const [time, setTime] = useTypedText(storedTime)

  const enterDate = (entered: string) => {
    if (entered) onChange({ target: { value: `${entered}T${isTime(time) ? time : storedTime || '09:00'}` } })
  }

  const enterTime = (typed: string) => {
    setTime(typed)
    if (isTime(typed) && isIsoDate(date)) onChange({ target: { value: `${date}T${typed}` } })
  }

  return (
    <span className={`flex gap-2 ${className}`}>
      {/* A moment that was chosen can be changed, not cleared. */}
      <DateInput
        {...attributes}
        required={required || date !== ''}
        value={date}
        onChange={({ target }) => enterDate(target.value)}
        className="min-w-0 grow"
      />
      <span className="block w-20 shrink-0">
        <DigitsInput
          placeholder="HH:MM"
          aria-label="HH:MM"
          disabled={attributes.disabled}
          readOnly={attributes.readOnly}
          value={time}
          onText={enterTime}
          pattern="00:00"
          onBlur={() => {
            if (!isTime(time)) setTime(storedTime)
          }}
        />
      </span>
    </span>
  )
}

interface PasswordInputProps extends AriaAttributes {
  value: string
  onChange: (change: FieldChange) => void
  autoComplete?: string
  testId?: string
  minLength?: number
  placeholder?: string
}

export function PasswordInput({ value, onChange, testId, ...attributes }: PasswordInputProps) {
  const { t } = useLanguage()
  const captionId = useCaptionId()
  const [shown, setShown] = useState(false)
  const Mark = shown ? EyeOff : Eye
  return (
    <span className="relative block [&>input]:px-10">
      <LockKeyhole
        aria-hidden
        className="pointer-events-none absolute start-3 top-1/2 size-4 -translate-y-1/2 text-slate-500"
      />
      <input
        {...attributes}
        required
        aria-labelledby={captionId}
        dir="ltr"
        type={shown ? 'text' : 'password'}
        data-testid={testId}
        value={value}
        // The same password, whichever keyboard its digits come from.
        onChange={event => onChange({ target: { value: toLatinDigits(event.target.value) } })}
        className={inputCls}
      />
      <button
        type="button"
        aria-label={t(shown ? 'hide_password' : 'show_password')}
        onClick={() => setShown(!shown)}
        className={`${iconBtnCls} absolute end-1 top-1/2 -translate-y-1/2`}
      >
        <Mark aria-hidden className="size-4" />
      </button>
    </span>
  )
}
