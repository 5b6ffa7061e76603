import type { ServiceRequest } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { Badge } from '../../foundation/kit/Badge'
import { EmptyCard } from '../../foundation/kit/notices/EmptyState'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls } from '../../foundation/kit/theme'
import { riyadhDate } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { SERVICE_REQUEST_KINDS, SERVICE_REQUEST_STATUSES } from './serviceRequest'
import { requestText } from './texts'

interface MyServiceRequestsProps {
  /** Each new number reads the requests again. */
  refresh: number
}

/** What the user asked of the operators, and what came of it. */
export const MyServiceRequests = ({ refresh }: MyServiceRequestsProps) => <RequestList key={refresh} />

function RequestList() {
  const { lang } = useLanguage()
  const requests = useOptionalTenantTable('service_requests')
  const { loading, onRetry } = listState(requests)

  if (requests.exists === false) return <Notice tone="info">{requestText(lang, 'no_tracking')}</Notice>
  if (requests.rows.length === 0) {
    if (loading) return <ScreenLoading />
    if (onRetry) return <NotLoaded id="service-requests" onRetry={onRetry} />
    return <EmptyCard text={requestText(lang, 'none')} />
  }
  return (
    <ul data-testid="service-requests" className="grid gap-3">
      {requests.rows.map(request => (
        <RequestCard key={request.id} request={request} />
      ))}
    </ul>
  )
}

function RequestCard({ request }: { request: ServiceRequest }) {
  const { lang } = useLanguage()
  const status = SERVICE_REQUEST_STATUSES[request.status] ?? SERVICE_REQUEST_STATUSES.new
  return (
    <li data-testid={`service-request-${request.id}`} className={`${cardCls} p-4 text-sm leading-6`}>
      <div className="flex items-start justify-between gap-3">
        <h2 className="min-w-0 break-words font-medium text-slate-900">
          <bdi>{request.title}</bdi>
        </h2>
        <Badge tone={status.tone} text={status[lang]} />
      </div>
      <p className="text-xs text-slate-600">
        {SERVICE_REQUEST_KINDS[request.kind]?.[lang] ?? request.kind} ·{' '}
        <bdi dir="ltr">{riyadhDate(request.created_at)}</bdi>
      </p>
      {request.customer_note && (
        <p
          dir="auto"
          className="mt-2 whitespace-pre-line break-words rounded-lg bg-brand-tint px-3 py-2 text-slate-800"
        >
          {request.customer_note}
        </p>
      )}
    </li>
  )
}
