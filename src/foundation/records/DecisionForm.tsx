import { type ComponentProps, type ReactNode, useRef, useState } from 'react'
import { FieldLabel } from '../forms/FieldLabel'
import { Form } from '../forms/Form'
import { formText } from '../forms/formTexts'
import { Notice } from '../kit/notices/Notice'
import { inputCls, secondaryBtnCls } from '../kit/theme'
import { fillCounts } from '../text/fillCounts'
import { useLanguage } from '../text/language'

interface Decision<Key extends string> {
  key: Key
  label: string
  /** Whether it needs a reason, as most do, takes one, or has no use for one. */
  reason?: 'needed' | 'welcome' | 'none'
  danger?: boolean
  /** Something else that only this one needs isn't there yet. */
  incomplete?: boolean
}

interface DecisionFormProps<Key extends string>
  extends Pick<
    ComponentProps<typeof Form>,
    'incomplete' | 'minor' | 'cancelLabel' | 'className' | 'onClose' | 'onCancel'
  > {
  /** Begins the test ids: "-reason", and a decision's key for its button. */
  id: string
  /** For one of several forms: ends these test ids. */
  of?: string
  /** The first has the filled button. */
  decisions: readonly [Decision<Key>, ...Decision<Key>[]]
  /** False or null tells that nothing came of it, which the user knows by then. */
  onDecide: (reason: string, decision: Key) => unknown
  /** What the message names that tells of the decision; null where the screen tells more. */
  recordName?: string | null
  /** What stands there already. */
  initialReason?: string
  reasonLabel?: string
  reasonTestId?: string
  reasonHint?: ReactNode
  placeholder?: string
  /** How many letters make a reason. */
  shortest?: number
  /** What stands in the way, told above the buttons. */
  fault?: (reason: string) => string | undefined
  /** What the user should know before, and what else the decision needs. */
  children?: ReactNode
}

/** Takes a decision together with its reason. */
export function DecisionForm<Key extends string>({
  id,
  of,
  decisions,
  onDecide,
  recordName = null,
  initialReason = '',
  reasonLabel,
  reasonTestId,
  reasonHint,
  placeholder,
  shortest = 1,
  incomplete = false,
  fault,
  children,
  ...form
}: DecisionFormProps<Key>) {
  const { lang } = useLanguage()
  const [typed, setTyped] = useState(initialReason)
  const [first, ...others] = decisions
  const pressed = useRef(first)

  const testId = (part: string) => (of ? `${id}-${part}-${of}` : `${id}-${part}`)
  const reason = typed.trim()
  const isNeeded = ({ reason: use = 'needed' }: Decision<Key>) => use === 'needed'
  const wrong = fault?.(reason)
  const lacks = (decision: Decision<Key>) =>
    incomplete || decision.incomplete || wrong !== undefined || (isNeeded(decision) && reason.length < shortest)
  const rule = decisions.every(isNeeded) && {
    required: true,
    pattern: shortest > 1 ? `\\s*\\S.{${shortest - 2},}\\S\\s*` : undefined,
    title: fillCounts(formText(lang, 'reason_short'), { n: shortest }),
  }

  return (
    <Form
      {...form}
      id={id}
      recordName={recordName}
      onSubmitCapture={({ nativeEvent }) => {
        const button = nativeEvent instanceof SubmitEvent ? nativeEvent.submitter : null
        pressed.current = others.find(({ key }) => key === button?.getAttribute('value')) ?? first
      }}
      onSave={() => onDecide(reason, pressed.current.key)}
      saveLabel={first.label}
      saveTestId={testId(first.key)}
      danger={first.danger}
      incomplete={lacks(first)}
      alsoSends={others.map(decision => (
        <button
          key={decision.key}
          type="submit"
          value={decision.key}
          data-testid={testId(decision.key)}
          disabled={lacks(decision)}
          className={`${secondaryBtnCls} ${decision.danger ? 'text-rose-700!' : ''}`}
        >
          {decision.label}
        </button>
      ))}
    >
      {children}
      {decisions.some(({ reason: use }) => use !== 'none') && (
        <FieldLabel label={reasonLabel ?? formText(lang, 'reason')} hint={reasonHint}>
          <input
            data-testid={reasonTestId ?? testId('reason')}
            {...rule}
            placeholder={placeholder}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
            // Whoever typed why something is rejected must not approve it by Enter.
            onKeyDown={event => others.length > 0 && event.key === 'Enter' && event.preventDefault()}
            className={inputCls}
          />
        </FieldLabel>
      )}
      {wrong && (
        <Notice tone="warn" role="status">
          {wrong}
        </Notice>
      )}
    </Form>
  )
}
