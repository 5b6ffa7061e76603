import { type ReactNode, useId } from 'react'
import { ChartTitle } from '../charts/ChartValues'
import { cardCls } from '../kit/theme'

interface DashCardProps {
  title: ReactNode
  /** Stands at the end of the header. */
  action?: ReactNode
  children: ReactNode
  testId?: string
}

export function DashCard({ title, action, children, testId }: DashCardProps) {
  const heading = useId()
  return (
    <section data-testid={testId} className={`${cardCls} min-w-0 p-4`}>
      <header className="mb-2 flex min-h-7 flex-wrap items-center gap-x-3 gap-y-1">
        <h2 id={heading} className="min-w-0 grow basis-[min-content] font-semibold text-slate-900">
          {title}
        </h2>
        {action}
      </header>
      <ChartTitle value={heading}>{children}</ChartTitle>
    </section>
  )
}
