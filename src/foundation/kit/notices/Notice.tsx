import { CircleAlert, CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react'
import { createContext, type ReactNode, useContext } from 'react'
import { useOneLine } from './useOneLine'

const TONES = {
  info: { look: 'border-brand-line bg-brand-tint text-brand-dark', Icon: Info },
  good: { look: 'border-emerald-200 bg-emerald-50 text-emerald-900', Icon: CircleCheck },
  warn: { look: 'border-amber-300 bg-amber-50 text-amber-950', Icon: TriangleAlert },
  risk: { look: 'border-rose-200 bg-rose-50 text-rose-900', Icon: CircleAlert },
} satisfies Record<string, { look: string; Icon: LucideIcon }>

/** Whether what comes below is more urgent than all that the notices say: then they begin with one line. */
export const BriefNotices = createContext(false)

interface NoticeProps {
  tone: keyof typeof TONES
  title?: ReactNode
  children?: ReactNode
  /** What can be done about it, at the end of the line. */
  action?: ReactNode
  /** "alert" for what interrupts the user, "status" for what follows from their own action. */
  role?: 'alert' | 'status' | 'note'
  /** The database lacks what the screen needs: no right would help. */
  missing?: boolean
  testId?: string
  className?: string
}

/** What a screen has to tell beside its records. It stays until its reason is gone; what passes is a toast. */
export function Notice(props: NoticeProps) {
  const { tone, title, children, action, role = 'note', missing, testId, className = '' } = props
  const { look, Icon } = TONES[tone]
  const line = useOneLine(useContext(BriefNotices))
  return (
    <div
      role={role}
      data-testid={testId}
      data-missing={missing}
      className={`flex items-start gap-2.5 rounded-xl border px-3.5 py-1.5 text-sm leading-6 ${look} ${className}`}
    >
      <Icon aria-hidden className="mt-1 size-4 shrink-0" />
      <div ref={line.words} className={`min-w-0 grow basis-40 break-words ${line.look}`}>
        {title && <strong className="block font-semibold">{title}</strong>}
        {children}
      </div>
      {action}
      {line.more}
    </div>
  )
}
