import { createContext, type ReactNode, useContext, useId, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { afterPress } from '../kit/presses/afterPress'
import { useLanguage } from '../text/language'
import { faultOf, isControl } from './controls'

/** Whether the form around was sent with faults: from then on all of its fields show theirs. */
export const FormChecked = createContext(false)
/** How often the form around was saved: what was typed before belongs to another record. */
export const FormRound = createContext(0)

interface FieldLabelProps {
  label: ReactNode
  /** Helps to fill in the field. */
  hint?: ReactNode
  /** What the screen finds wrong. What a field can tell by itself (required, dates, numbers) needs no word. */
  error?: string | false | null
  /** Of the text that says what is wrong; by default the control's own with "-err". */
  errorTestId?: string
  className?: string
  children: ReactNode
}

/**
 * A field: its caption over its control, and under it a hint and what is wrong. It names, marks and describes whatever
 * control stands in it, so that no form has to. A click on the caption focuses the control.
 */
export function FieldLabel({ label, hint, error, errorTestId, className = '', children }: FieldLabelProps) {
  const { lang } = useLanguage()
  const id = useId()
  const frame = useRef<HTMLLabelElement>(null)
  const round = useContext(FormRound)
  const [changed, noteChange] = useReducer((_: object, at: number) => ({ round: at }), { round: -1 })
  const [left, setLeft] = useState(-1)
  const [required, setRequired] = useState(false)
  const [fault, setFault] = useState('')
  const [testId, setTestId] = useState('')

  const checked = useContext(FormChecked)
  const wrong = error || ((checked || left === round) && fault) || ''

  const isChanged = changed.round === round
  /** A control can settle by itself what was typed, as a date does once it is left or sent. Then nothing is wrong any more. */
  const lookAgain = () => isChanged && noteChange(round)

  // After every drawing, because the control can be any, and knows best what is asked of it.
  useLayoutEffect(() => {
    const controls = [...(frame.current?.querySelectorAll('input, select, textarea') ?? [])].filter(isControl)
    const [control] = controls
    if (!control) return
    const found = controls.map(one => faultOf(one, lang)).find(Boolean) ?? ''
    setRequired(control.required)
    setFault(found)
    if (!found) setLeft(-1)
    setTestId(control.dataset.testid ?? '')

    const describe = (attribute: string, value: string) =>
      value ? control.setAttribute(attribute, value) : control.removeAttribute(attribute)
    // By the caption alone: the buttons inside a field stand in its label too.
    if (!control.getAttribute('aria-label')) describe('aria-labelledby', id)
    describe('aria-describedby', [hint && `${id}hint`, wrong && `${id}wrong`].filter(Boolean).join(' '))
    describe('aria-invalid', wrong && 'true')
  })

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches its control
    <div
      className={`mb-4 min-w-0 ${className}`}
      onChange={() => noteChange(round)}
      onKeyDown={lookAgain}
      onBlur={() => {
        lookAgain()
        // Nobody is told of a field that they only passed.
        if (isChanged) afterPress(() => setLeft(round))
      }}
    >
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children */}
      <label ref={frame} className="block">
        <span className="mb-1.5 block text-sm font-medium text-slate-600">
          <span id={id}>{label}</span>
          {required && (
            <span aria-hidden className="text-rose-700">
              {' *'}
            </span>
          )}
        </span>
        {children}
      </label>
      {wrong && (
        <p
          id={`${id}wrong`}
          // What turns wrong while it is typed is told at once; the rest is told by the form that was sent.
          role={error ? 'alert' : undefined}
          data-testid={errorTestId ?? `${testId}-err`}
          className="mt-1 text-sm text-rose-700"
        >
          {wrong}
        </p>
      )}
      {hint && (
        <p id={`${id}hint`} className="mt-1 text-xs leading-5 text-slate-500">
          {hint}
        </p>
      )}
    </div>
  )
}
