import { useEffect, useMemo, useRef } from 'react'
import type { Procedures } from '../foundation/backend/schema'
import { sharedTables } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { useFigures } from '../foundation/backend/useFigures'
import { useStore } from '../foundation/store'
import { useWorkspace } from '../foundation/workspace'
import { requestsVersion } from './requestActions'
import type { RequestViewer } from './workflow'

const { hr_requests } = sharedTables
let filed = hr_requests.state.get().rows
// Departmental requests stand among the others: these lists are asked for anew after they changed, too.
hr_requests.state.subscribe(() => {
  const { rows } = hr_requests.state.get()
  if (rows === filed) return
  filed = rows
  requestsVersion.set({ writes: requestsVersion.get().writes + 1 })
})

/** What a procedure says of requests, asked again whenever one was changed here. Without arguments nothing is asked. */
export function useRequestFigures<Name extends RequestProcedure>(
  procedure: Name,
  args: Procedures[Name]['Args'] | null,
) {
  const ready = useStore(tenantContext, context => context.req === true)
  const answer = useFigures(procedure, ready ? args : null)
  useChangedRequests(answer.retry)
  return answer
}

/** Asks for something again whenever a request was filed or changed here. */
export function useChangedRequests(retry: () => unknown): void {
  const writes = useStore(requestsVersion, version => version.writes)
  const shown = useRef(writes)
  useEffect(() => {
    if (shown.current === writes) return
    shown.current = writes
    retry()
  }, [writes, retry])
}

type RequestProcedure = 'requests_inbox' | 'requests_dashboard' | 'requests_oversight'

/** What waits for whoever works, and what they wait for. */
export const useRequestsInbox = () => useRequestFigures('requests_inbox', {})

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
