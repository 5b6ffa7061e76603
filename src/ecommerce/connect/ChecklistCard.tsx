/*
 * Shows a checklist that was worked out elsewhere: a progress line above, and below it the steps
 * in the order in which they come. A finished step shrinks to a tick and its name, while an open
 * one adds a hint and, where another tab can settle it, a button to that tab. The card keeps no
 * state of its own, so a step changes its look only when the parent passes a new checklist.
 */
import { Circle, CircleCheck } from 'lucide-react'
import type { ReactNode } from 'react'
import { ProgressLine } from '../../foundation/kit/ProgressLine'
import { cardCls, compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { CHECKLIST_STEP_TABS, type connectionChecklist } from './connectionChecklist'
import { useConnectText } from './texts'

interface ChecklistCardProps {
  /**
   * Taken from the function's own result, so a change to what it returns shows up here when types
   * are checked.
   */
  checklist: ReturnType<typeof connectionChecklist>
  openTab: (tab: string) => void
  /** The choice of the store, and what can be done with stores. */
  children: ReactNode
}

/** How far a store is connected, and what comes next. */
export function ChecklistCard({ checklist, openTab, children }: ChecklistCardProps) {
  const text = useConnectText()
  // Here done is the number of finished steps; inside the loop below the same name is the yes or
  // no of a single step.
  const { steps, done, total } = checklist
  // Button labels by tab. The type accepts every string as a key, so a tab that is added to
  // CHECKLIST_STEP_TABS but not here gets a button without words, and no type error tells of it.
  const tabNames: Record<string, string> = {
    stores: text('open_stores'),
    listings: text('open_listings'),
    marketing: text('open_marketing'),
  }
  return (
    <section className={`${cardCls} p-4`}>
      <header className="mb-4 flex flex-wrap items-center gap-3">
        {children}
        <ProgressLine
          testId="ecg-progress"
          done={done}
          total={total}
          text={fillTemplate(text('completed'), { done, total })}
        />
      </header>
      <ol className="grid gap-x-8 gap-y-3 lg:grid-cols-2">
        {steps.map(({ key, done }) => {
          // A step without a tab gets no button, even while it is open; its hint has to be enough.
          const tab = CHECKLIST_STEP_TABS[key]
          // The capital letter matters: JSX would take a lower-case name for an HTML tag.
          const Icon = done ? CircleCheck : Circle
          return (
            <li key={key} data-testid={`ecg-step-${key}`} data-done={done} className="flex items-start gap-2.5 text-sm">
              <Icon aria-hidden className={`mt-0.5 size-4 shrink-0 ${done ? 'text-emerald-700' : 'text-slate-400'}`} />
              <div className="min-w-0 grow">
                <p className={done ? 'text-slate-600' : 'font-medium text-slate-900'}>{text(`step_${key}`)}</p>
                {!done && <p className="text-slate-600 text-xs leading-5">{text(`hint_${key}`)}</p>}
              </div>
              {!done && tab && (
                <button
                  type="button"
                  data-testid={`ecg-open-${key}`}
                  onClick={() => openTab(tab)}
                  className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
                >
                  {tabNames[tab]}
                </button>
              )}
            </li>
          )
        })}
      </ol>
    </section>
  )
}
