import { useMemo } from 'react'
import { NAV_GROUPS } from '../access/views'
import { useWorkspace } from '../workspace'
import { chatRooms, visibleRooms } from './chat'

const ROOMS = chatRooms(NAV_GROUPS)

/** Whoever works now, as what colleagues share knows him; the owner has no entry among the employees. */
export function useSignedIn() {
  const { acting, actorName, isAdmin, access } = useWorkspace()
  return useMemo(() => {
    const { views, approvals } = access
    const depts = visibleRooms(ROOMS, { isAdmin, views }).map(({ id }) => id.replace('dept:', ''))
    return { id: acting?.id ?? 'owner', name: actorName, isAdmin, views, depts, approvalDepts: approvals }
  }, [acting, actorName, isAdmin, access])
}
