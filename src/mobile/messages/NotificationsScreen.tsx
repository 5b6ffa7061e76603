/*
 * Loads the employee's notifications, shows them as a growing list, and tells the server they are
 * read once an unread one has arrived. The rows keep the read flag they were fetched with, and
 * nothing here fetches again after that call, so new ones stay highlighted while he looks at them.
 * The caller hears of it through onChanged.
 */
import { memo, useEffect } from 'react'
import { formatTimeOfDay } from '../../attendance/zoneMath'
import { withCodes } from '../../foundation/text/ltr'
import { callMobileApi } from '../callMobileApi'
import { dayLabel } from '../dayLabel'
import { GrowingList } from '../GrowingList'
import { CARD, LoadFailed, ServiceHeader, SkeletonList } from '../pieces'
import { useMobileData } from '../useMobileData'

interface EmployeeNotification {
  id: string
  title: string
  body: string | null
  at: string
  read: boolean
}

interface NotificationsScreenProps {
  hasTeam: boolean
  onBack: () => void
  onAuthFail: () => void
  onChanged: () => void
}

/** What the app has told the employee. Opening it reads it all. */
export function NotificationsScreen({ hasTeam, onBack, onAuthFail, onChanged }: NotificationsScreenProps) {
  const { data, error, reload } = useMobileData<{ items: EmployeeNotification[] }>('notifs', onAuthFail)
  // Undefined before the data is there and false for an empty list, so neither sends the call
  // below.
  const hasNews = data?.items.some(({ read }) => !read)
  // Depends on a boolean, not on the rows: a reload that still brings unread ones doesn't send
  // again. A new onChanged does, so the caller has to keep that function stable.
  useEffect(() => {
    if (hasNews) callMobileApi('read').then(onChanged)
  }, [hasNews, onChanged])

  return (
    <>
      <ServiceHeader title="التنبيهات" onBack={onBack} />
      {hasTeam && <p className="text-sm text-slate-600">حضور وانصراف فريقك وطلباتهم</p>}
      {error && <LoadFailed text={error} onRetry={reload} />}
      {!data && !error && <SkeletonList />}
      {data?.items.length === 0 && <p className={`${CARD} text-center text-sm`}>لا توجد تنبيهات</p>}
      <GrowingList rows={data?.items ?? []}>
        {notification => <Notification key={notification.id} {...notification} />}
      </GrowingList>
    </>
  )
}

/**
 * The row is spread into plain values, so memo can skip rows that a reload brings back unchanged
 * in new objects.
 */
const Notification = memo(function Notification({ title, body, at, read }: EmployeeNotification) {
  return (
    <li data-testid="notification" className={`${CARD} ${read ? '' : 'border-brand bg-brand-soft'}`}>
      <div className="flex items-baseline gap-2">
        <strong className="min-w-0 grow">{withCodes(title)}</strong>
        <span className="shrink-0 text-xs text-slate-600">
          {dayLabel(at)} {formatTimeOfDay(at)}
        </span>
      </div>
      {body && <p className="text-sm wrap-break-word">{withCodes(body)}</p>}
    </li>
  )
})
