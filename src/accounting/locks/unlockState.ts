import type { UnlockRequest } from '../../foundation/backend/schema'
import { latestRows } from '../../foundation/charts/series'

export interface UnlockState<Request> {
  state: 'open' | 'pending' | 'rejected' | 'revoked' | 'locked'
  /** The request that decided it. */
  request: Request | null
}

/** How a locked section stands for the company. What was approved stays open until it is withdrawn. */
export function unlockState<Request extends Pick<UnlockRequest, 'feature' | 'status' | 'created_at'>>(
  requests: readonly Request[],
  feature: UnlockRequest['feature'],
): UnlockState<Request> {
  const own = requests.filter(request => request.feature === feature)
  const newest = latestRows(own, ({ created_at }) => created_at, own.length)
  const withStatus = (status: UnlockRequest['status']) => newest.find(request => request.status === status)

  const request = withStatus('approved') ?? withStatus('pending') ?? newest.at(0)
  if (!request) return { state: 'locked', request: null }
  return { state: request.status === 'approved' ? 'open' : request.status, request }
}
