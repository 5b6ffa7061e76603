import { type ReactNode, useState } from 'react'
import { FormMessage } from '../../foundation/auth/formParts'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { seatRefusal } from './texts'

interface SeatPanelProps {
  /** Begins the test ids. */
  id: string
  title: string
  text: string
  label: string
  disabled?: boolean
  /** Gives why it was refused, or nothing. */
  onTake: () => Promise<{ message: string } | null>
  children?: ReactNode
  className: string
}

/** Offers a seat, and says why the server gave none. */
export function SeatPanel({ id, title, text, label, disabled, onTake, children, className }: SeatPanelProps) {
  const { lang } = useLanguage()
  const [busy, setBusy] = useState(false)
  const [refusal, setRefusal] = useState('')

  async function take() {
    setBusy(true)
    setRefusal('')
    const error = await onTake()
    setBusy(false)
    if (error) setRefusal(seatRefusal(lang, error))
  }

  return (
    <section data-testid={`${id}-panel`} className={`grid gap-3 ${className}`}>
      <h2 className="font-semibold text-slate-900">{title}</h2>
      <p className="text-slate-600 text-sm leading-6">{text}</p>
      {children}
      <FormMessage testId={`${id}-error`} text={refusal} />
      <button
        type="button"
        data-testid={`${id}-submit`}
        disabled={busy || disabled}
        onClick={take}
        className={`${primaryBtnCls} justify-self-start`}
      >
        {label}
      </button>
    </section>
  )
}
