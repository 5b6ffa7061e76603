import { useMemo } from 'react'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { useStore } from '../foundation/store'
import { useWorkspace } from '../foundation/workspace'
import type { RequestViewer } from './workflow'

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
