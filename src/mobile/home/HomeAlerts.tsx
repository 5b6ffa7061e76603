import { FileWarning, HandCoins, type LucideIcon, Palmtree } from 'lucide-react'
import { useEffect } from 'react'
import { CARD } from '../pieces'
import type { Go } from '../serviceProps'
import { useMobileData } from '../useMobileData'
import { type AlertRow, alertRow, type HomeAlert } from './alertRows'

const EVERY_MS = 5 * 60_000
const ICONS: Record<HomeAlert['kind'], LucideIcon> = { doc: FileWarning, salary: HandCoins, holiday: Palmtree }

const LOOKS = {
  red: 'border-rose-200 bg-rose-50 text-rose-800',
  amber: 'border-amber-200 bg-amber-50 text-amber-900',
  calm: 'border-slate-200 bg-white text-emerald-800',
}
const lookOf = ({ kind }: HomeAlert, { urgent }: AlertRow) =>
  kind === 'doc' ? (urgent ? LOOKS.red : LOOKS.amber) : LOOKS.calm

/** What an employee shouldn't miss. */
export function HomeAlerts({ go, onAuthFail }: { go: Go; onAuthFail: () => void }) {
  const { data, reload } = useMobileData<{ items: HomeAlert[] }>('alerts', onAuthFail)
  useEffect(() => {
    const timer = setInterval(reload, EVERY_MS)
    return () => clearInterval(timer)
  }, [reload])

  const rows = (data?.items ?? []).flatMap(alert => {
    const row = alertRow(alert)
    return row ? { alert, row } : []
  })
  if (rows.length === 0) return null
  return (
    <ul data-testid="home-alerts" className="grid grid-cols-1 gap-2">
      {rows.map(({ alert, row }) => {
        const Icon = ICONS[alert.kind]
        return (
          <li key={row.title + row.text} className={`${CARD} flex flex-wrap items-center gap-3 ${lookOf(alert, row)}`}>
            <Icon aria-hidden className={`size-5 shrink-0 ${row.expired ? 'text-rose-700' : ''}`} />
            <p className="min-w-0 grow basis-32 text-sm leading-5">
              <strong className="block">{row.title}</strong>
              {row.text}
            </p>
            <button
              type="button"
              onClick={() => go(row.opens, row.options)}
              className="min-h-11 shrink-0 rounded-xl border border-current bg-white px-3 text-sm"
            >
              {row.button}
            </button>
          </li>
        )
      })}
    </ul>
  )
}
