import { useState } from 'react'
import { CARD } from '../pieces'
import type { Go } from '../serviceProps'
import { dueLabel } from './dueLabel'
import { loadNotes, upcomingReminders } from './notes'

/** The next reminders, on the first page. */
export function NextReminders({ go }: { go: Go }) {
  const [next] = useState(() => upcomingReminders(loadNotes(), Date.now()))
  if (next.length === 0) return null
  return (
    <section data-testid="next-reminders" className={CARD}>
      <h2 className="font-semibold">مواعيدي القادمة</h2>
      <ul className="divide-y divide-slate-100">
        {next.map(({ id, text, due }) => (
          <li key={id}>
            <button
              type="button"
              onClick={() => go('notes')}
              className="flex min-h-11 w-full items-center gap-3 text-start"
            >
              <span className="min-w-0 grow truncate">{text.slice(0, 60)}</span>
              <span className="shrink-0 text-sm text-slate-600">{due && dueLabel(due)}</span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  )
}
