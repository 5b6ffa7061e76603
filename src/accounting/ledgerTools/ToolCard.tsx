import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { Outcome } from './useLedgerCall'

const TONES = { good: 'text-emerald-700', risk: 'text-rose-700', none: 'text-slate-500' }

interface ToolCardProps {
  testId: string
  title: string
  icon: LucideIcon
  /** Whether what the card shows is as it should be, once it shows something. */
  tone?: keyof typeof TONES
  intro?: string
  children: ReactNode
}

/** One tool of the ledger: what it is for, what it asks, and what came out. */
export const ToolCard = ({ testId, title, icon: Icon, tone = 'none', intro, children }: ToolCardProps) => (
  <DashCard
    testId={testId}
    title={
      <span className="flex items-center gap-2">
        <Icon aria-hidden className={`size-5 shrink-0 ${TONES[tone]}`} />
        {title}
      </span>
    }
  >
    {intro && <p className="max-w-prose text-sm leading-6 text-slate-600">{intro}</p>}
    {children}
  </DashCard>
)

/** How the last step ended, where there was one. */
export const OutcomeNotice = ({ outcome, testId }: { outcome: Outcome | null; testId: string }) =>
  outcome && (
    <Notice tone={outcome.tone} role="status" testId={testId} className="mt-3">
      {outcome.text}
    </Notice>
  )
