import type { LucideIcon } from 'lucide-react'
import { type MouseEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { PopupMenu } from '../kit/PopupMenu'
import { isMeant, pressOnce } from '../kit/presses/meantPress'
import { useAboutRecord } from '../kit/presses/recordAround'
import { compactBtnCls, iconBtnCls, menuItemCls, secondaryBtnCls } from '../kit/theme'
import { isAskedAgain } from './ConfirmButton'
import { useStep } from './useStep'

interface RowConfirmButtonProps {
  /** Of the button that asks. The one that means it has "-sure" behind that, unless `sureTestId` says otherwise. */
  testId: string
  sureTestId?: string
  label: string
  /** What comes of it, where the label doesn't tell. */
  question?: string
  /** Stands in place of the label. */
  icon?: LucideIcon
  look?: string
  disabled?: boolean
  /** Does it; `knowing` once its own answer was what the button asked. */
  onConfirm: (knowing: boolean) => Promise<unknown>
}

/** What can't be taken back with one of several records. It asks over the list, where nothing moves for the question. */
export function RowConfirmButton(props: RowConfirmButtonProps) {
  const { testId, sureTestId = `${testId}-sure`, label, icon: Icon, disabled, onConfirm } = props
  const { look = Icon ? iconBtnCls : `${secondaryBtnCls} ${compactBtnCls}` } = props
  const { busy, take } = useStep()
  const [answered, setAnswered] = useState<string>()
  const about = useAboutRecord()

  async function confirm(event: MouseEvent) {
    if (!isMeant(event)) return
    const menu = event.currentTarget.closest<HTMLElement>('[popover]')
    const done = await take(onConfirm(answered !== undefined))
    if (!isAskedAgain(done)) return
    flushSync(() => setAnswered(done.asks)) // the menu finds its place by its height
    if (menu?.isConnected) menu.showPopover?.()
  }

  return (
    <PopupMenu
      asks
      testId={testId}
      label={label}
      note={answered ?? props.question}
      onClose={() => setAnswered(undefined)}
      face={Icon ? <Icon aria-hidden className="size-4" /> : label}
      look={look}
      disabled={disabled || busy}
    >
      <button
        {...about('sure')}
        type="button"
        name={label}
        data-testid={sureTestId}
        data-step
        disabled={disabled || busy}
        onClick={confirm}
        onKeyDown={pressOnce}
        className={`${menuItemCls} text-rose-700!`}
      >
        {label}
      </button>
    </PopupMenu>
  )
}
