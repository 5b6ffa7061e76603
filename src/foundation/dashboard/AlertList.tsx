import { EmptyNote } from '../kit/notices/EmptyNote'
import { formatInt } from '../text/numbers'

interface AlertListProps {
  /** Without an action for what the user can't follow. */
  items: readonly (readonly [count: number, label: string, action?: () => void])[]
  /** What stands here when nothing needs attention. */
  empty?: string
}

const alertCls = 'flex items-center gap-3 rounded-lg px-2 py-2 text-sm'

/** What needs attention, each with how many of it there are. */
export function AlertList({ items, empty }: AlertListProps) {
  const alerts = items.filter(([count]) => count > 0)
  if (alerts.length === 0) return <EmptyNote text={empty} />
  return (
    <ul className="-mx-2">
      {alerts.map(([count, label, action]) => {
        const alert = (
          <>
            <span className="min-w-6 shrink-0 rounded-full bg-rose-700 px-1.5 text-center text-xs font-semibold leading-6 text-white">
              {formatInt(count)}
            </span>
            <span className="min-w-0">{label}</span>
          </>
        )
        return (
          <li key={label}>
            {action ? (
              <button
                type="button"
                onClick={action}
                className={`${alertCls} w-full cursor-pointer text-start transition-colors hover:bg-slate-100`}
              >
                {alert}
              </button>
            ) : (
              <p className={alertCls}>{alert}</p>
            )}
          </li>
        )
      })}
    </ul>
  )
}
