import { CircleAlert, CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'

const TONES = {
  info: { look: 'border-brand-line bg-brand-tint text-brand-dark', Icon: Info },
  good: { look: 'border-emerald-200 bg-emerald-50 text-emerald-900', Icon: CircleCheck },
  warn: { look: 'border-amber-300 bg-amber-50 text-amber-950', Icon: TriangleAlert },
  risk: { look: 'border-rose-200 bg-rose-50 text-rose-900', Icon: CircleAlert },
} satisfies Record<string, { look: string; Icon: LucideIcon }>

interface NoticeProps {
  tone: keyof typeof TONES
  title?: ReactNode
  children?: ReactNode
  /** What can be done about it, at the end of the line. */
  action?: ReactNode
  /** "alert" for what interrupts the user, "status" for what follows from their own action. */
  role?: 'alert' | 'status' | 'note'
  testId?: string
  className?: string
}

/** What a screen has to tell beside its records. It stays until its reason is gone; what passes is a toast. */
export function Notice({ tone, title, children, action, role = 'note', testId, className = '' }: NoticeProps) {
  const { look, Icon } = TONES[tone]
  return (
    <div
      role={role}
      data-testid={testId}
      className={`flex items-start gap-2.5 rounded-xl border px-3.5 py-1.5 text-sm leading-6 ${look} ${className}`}
    >
      <Icon aria-hidden className="mt-1 size-4 shrink-0" />
      <div className="min-w-0 grow break-words">
        {title && <strong className="block font-semibold">{title}</strong>}
        {children}
      </div>
      {action}
    </div>
  )
}
