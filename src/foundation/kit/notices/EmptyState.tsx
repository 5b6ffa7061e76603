import type { ReactNode } from 'react'
import { cardCls } from '../theme'

/** How a list begins that has no record yet. */
export interface FirstRecord {
  /** That there is none yet. */
  text?: string
  /** What belongs here, and what for. */
  hint?: string
  /** The way to the first one. */
  action?: ReactNode
}

/** Stands in place of a whole list that has nothing to show. */
export const EmptyState = ({ text, hint, action }: FirstRecord) => (
  <div className="grid justify-items-center gap-4 px-4 py-12 text-center text-sm text-slate-600">
    <div className="max-w-prose text-balance">
      <p>{text}</p>
      {hint && <p>{hint}</p>}
    </div>
    {action}
  </div>
)

/** The same where the records have cards of their own, and there is no table around it. */
export const EmptyCard = ({ testId, ...first }: FirstRecord & { testId?: string }) => (
  <div data-testid={testId} className={cardCls}>
    <EmptyState {...first} />
  </div>
)
