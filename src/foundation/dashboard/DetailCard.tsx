import { type ReactNode, useState } from 'react'
import { type AnyDetail, KpiDetailModal } from './KpiDetailModal'

/** What a click on a figure does: its own action, or else the list of the records behind it. */
export interface CardAction {
  onClick?: () => void
  detail?: AnyDetail
}

interface DetailCardProps extends CardAction {
  className: string
  /** Added when the card can be clicked. */
  buttonClassName?: string
  style?: React.CSSProperties
  testId?: string
  children: ReactNode
}

/** A figure's card, and a button when there is something behind the figure. */
export function DetailCard({
  onClick,
  detail,
  testId,
  buttonClassName = '',
  className,
  style,
  children,
}: DetailCardProps) {
  const [open, setOpen] = useState(false)
  if (!onClick && !detail) {
    return (
      <div data-testid={testId} className={className} style={style}>
        {children}
      </div>
    )
  }
  return (
    <>
      <button
        type="button"
        data-testid={testId}
        onClick={onClick ?? (() => setOpen(true))}
        className={`cursor-pointer text-start ${className} ${buttonClassName}`}
        style={style}
      >
        {children}
      </button>
      <KpiDetailModal detail={open ? detail : null} onClose={() => setOpen(false)} />
    </>
  )
}
