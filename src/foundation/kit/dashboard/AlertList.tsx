import { EmptyNote } from '../EmptyNote'

interface AlertListProps {
  items: readonly (readonly [count: number, label: string, action: () => void])[]
  /** What stands here when nothing needs attention. */
  empty?: string
}

/** What needs attention, each with how many of it there are. */
export function AlertList({ items, empty }: AlertListProps) {
  const alerts = items.filter(([count]) => count > 0)
  if (alerts.length === 0) return <EmptyNote text={empty} />
  return (
    <ul className="-mx-2">
      {alerts.map(([count, label, action]) => (
        <li key={label}>
          <button
            type="button"
            onClick={action}
            className="flex w-full cursor-pointer items-center gap-3 rounded-lg px-2 py-2 text-start text-sm transition-colors hover:bg-slate-100"
          >
            <span className="min-w-6 shrink-0 rounded-full bg-rose-700 px-1.5 text-center text-xs font-semibold leading-6 text-white">
              {count}
            </span>
            <span className="min-w-0">{label}</span>
          </button>
        </li>
      ))}
    </ul>
  )
}
