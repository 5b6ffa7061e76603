import { useEffect, useMemo, useRef } from 'react'
import type { Procedures } from '../foundation/backend/schema'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { useFigures } from '../foundation/backend/useFigures'
import { useStore } from '../foundation/store'
import { useWorkspace } from '../foundation/workspace'
import { requestsVersion } from './requestActions'
import type { RequestViewer } from './workflow'

/** What a procedure says of requests, asked again whenever one was changed here. Without arguments nothing is asked. */
export function useRequestFigures<Name extends RequestProcedure>(
  procedure: Name,
  args: Procedures[Name]['Args'] | null,
) {
  const ready = useStore(tenantContext, context => context.req === true)
  const answer = useFigures(procedure, ready ? args : null)
  const writes = useStore(requestsVersion, version => version.writes)
  const { retry } = answer
  const shown = useRef(writes)
  useEffect(() => {
    if (shown.current === writes) return
    shown.current = writes
    retry()
  }, [writes, retry])
  return answer
}

type RequestProcedure = 'requests_inbox' | 'request_detail' | 'requests_dashboard'

/** What waits for whoever works, and what they wait for. */
export const useRequestsInbox = () => useRequestFigures('requests_inbox', {})

/** One request whole; null for one that isn't there, or isn't to be seen. */
export const useRequestDetail = (id: string | null) => useRequestFigures('request_detail', id ? { p_id: id } : null)

/** The requests of the workflow, for what the frame and the hub show of them. */
export function useRequestsData() {
  const ready = useStore(tenantContext, context => context.req === true)
  const tracksFulfilment = useStore(tenantContext, context => context.reqf === true)
  const fulfilled = useSharedTable('request_fulfillments')
  const { rows: requests, loading } = useSharedTable('requests')
  const { rows: types } = useSharedTable('request_types')
  const { rows: steps } = useSharedTable('request_steps')
  // Before these are read every approved request would seem to wait.
  const fulfillReady = tracksFulfilment && fulfilled.connected && (!fulfilled.loading || fulfilled.rows.length > 0)
  return { ready, loading, requests, types, steps, fulfillments: fulfilled.rows, fulfillReady }
}

export function useRequestViewer(): RequestViewer {
  const { acting, actorName, isAdmin, access } = useWorkspace()
  return useMemo(
    () => ({
      employeeId: acting?.id ?? null,
      name: actorName,
      title: acting?.job_title || acting?.position || '',
      department: acting?.department ?? '',
      isAdmin,
      approvalDepts: access.approvals,
      oversight: access.grants.includes('requests.oversight'),
    }),
    [acting, actorName, isAdmin, access],
  )
}
