/*
 * A text with one button that takes a seat, used for both the first owner and the recovery owner.
 * The caller supplies the action; the panel runs it, blocks the button meanwhile and words a
 * refusal.
 */
import { useState } from 'react'
import { FormMessage } from '../../foundation/auth/formParts'
import { StepButton } from '../../foundation/forms/StepButton'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { seatRefusal } from './texts'

interface SeatPanelProps {
  /** Begins the test ids. */
  id: string
  /**
   * Left out where the surroundings already carry a heading.
   */
  title?: string
  text: string
  label: string
  disabled?: boolean
  /** Gives why it was refused, or nothing. */
  onTake: () => Promise<{ message: string } | null>
  className: string
}

/** Offers a seat, and says why the server gave none. */
export function SeatPanel({ id, title, text, label, disabled, onTake, className }: SeatPanelProps) {
  const { lang } = useLanguage()
  const [busy, setBusy] = useState(false)
  const [refusal, setRefusal] = useState('')

  // Clears the old refusal first, so that a second try doesn't run under the message of the first.
  // Success shows nothing here: telling of it is up to `onTake`.
  async function take() {
    setBusy(true)
    setRefusal('')
    const error = await onTake()
    setBusy(false)
    if (error) setRefusal(seatRefusal(lang, error))
  }

  return (
    <section data-testid={`${id}-panel`} className={`flex flex-wrap items-center gap-x-6 gap-y-3 ${className}`}>
      <div className="grid min-w-0 grow basis-64 gap-1">
        {title && <h2 className="font-semibold text-slate-900">{title}</h2>}
        <p className="text-slate-600 text-sm leading-6">{text}</p>
        <FormMessage testId={`${id}-error`} text={refusal} />
      </div>
      <StepButton testId={`${id}-submit`} disabled={busy || disabled} onStep={take} look={primaryBtnCls}>
        {label}
      </StepButton>
    </section>
  )
}
