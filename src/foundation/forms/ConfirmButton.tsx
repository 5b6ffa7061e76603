import type { LucideIcon } from 'lucide-react'
import { type MouseEvent, useId, useRef, useState } from 'react'
import { isMeant, pressOnce } from '../kit/presses/meantPress'
import { useAboutRecord } from '../kit/presses/recordAround'
import { compactBtnCls, dangerBtnCls, secondaryBtnCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { useStep } from './useStep'

/** What comes of a step that whoever takes it has to know first: the button asks again, by this. */
export interface AskedAgain {
  asks: string
}

export const isAskedAgain = (answer: unknown): answer is AskedAgain => answer instanceof Object && 'asks' in answer

interface ConfirmButtonProps {
  /** Of the first button. The one that means it has "-sure" behind that. */
  testId: string
  label: string
  /** What comes of it, where the label doesn't tell. */
  question?: string
  icon?: LucideIcon
  /** Shows the icon alone until somebody presses it. */
  iconOnly?: boolean
  /** Of the first button, and of the one that means it. */
  look?: string
  sureLook?: string
  /** Of the way back, where the first button is too loud for it. */
  backLook?: string
  /** The word for it, on a page without the dictionary. */
  back?: string
  disabled?: boolean
  /** It asks from the start, because of what a first try was answered. */
  asked?: boolean
  /**
   * Does it; `knowing` once its own answer was what the button asked. Without this the button sends the form around, which
   * knows it by its value.
   */
  onConfirm?: (knowing: boolean) => Promise<unknown>
  value?: string
}

/** Also from below the bar at a dialog's end. */
const bringIntoView = (question: HTMLElement | null) => question?.scrollIntoView?.({ block: 'nearest' })

/**
 * What can't be taken back asks in its place; with one of several records, a `RowConfirmButton` asks. The first button
 * stays where it is and turns into the way back: so it keeps the focus, and a double click does nothing.
 */
export function ConfirmButton(props: ConfirmButtonProps) {
  const { testId, label, icon: Icon, iconOnly, disabled, onConfirm, value } = props
  const { look = `${secondaryBtnCls} ${compactBtnCls}`, sureLook = `${dangerBtnCls} ${compactBtnCls}` } = props
  const { backLook = iconOnly ? `${secondaryBtnCls} ${compactBtnCls}` : look } = props
  const { t } = useLanguage()
  const { busy, take } = useStep()
  const [asking, setAsking] = useState(props.asked ?? false)
  const [answered, setAnswered] = useState<string>()
  const question = answered ?? props.question
  const first = useRef<HTMLButtonElement>(null)
  const questionId = useId()
  const about = useAboutRecord()

  function ask(open: boolean) {
    setAsking(open)
    setAnswered(undefined)
  }

  async function confirm(event: MouseEvent) {
    // Where the line broke, the second press of a double click can land here.
    if (!isMeant(event)) event.preventDefault()
    else if (onConfirm) {
      // This one goes away.
      first.current?.focus()
      const done = await take(onConfirm(answered !== undefined))
      if (isAskedAgain(done)) setAnswered(done.asks)
      else if (done !== false && done !== null) ask(false)
    }
  }

  return (
    <span className="inline-flex select-none flex-wrap gap-2">
      <button
        {...about()}
        ref={first}
        type="button"
        name={label}
        data-testid={testId}
        data-keeps-open
        title={iconOnly && !asking ? label : undefined}
        aria-label={iconOnly && !asking ? label : undefined}
        aria-expanded={asking}
        disabled={disabled || busy}
        onClick={() => ask(!asking)}
        onKeyDown={pressOnce}
        className={asking ? backLook : look}
      >
        {!asking && Icon && <Icon aria-hidden className="size-4" />}
        {asking ? (props.back ?? t('back')) : iconOnly ? null : label}
      </button>
      {asking && (
        <button
          {...about('sure')}
          type={onConfirm ? 'button' : 'submit'}
          value={value}
          data-testid={`${testId}-sure`}
          data-step
          aria-describedby={question && questionId}
          disabled={disabled || busy}
          onClick={confirm}
          className={sureLook}
        >
          {label}
        </button>
      )}
      {/* As wide as the buttons, which stay where they are. */}
      {asking && question && (
        <span
          key={question} // another one can be longer
          ref={bringIntoView}
          id={questionId}
          className="w-0 min-w-full scroll-mb-20 whitespace-normal text-start text-slate-700 text-xs leading-5"
        >
          {question}
        </span>
      )}
    </span>
  )
}
