import { useMemo } from 'react'
import { useWorkspace } from '../workspace'
import { CHAT_ROOMS, visibleRooms } from './chat'

/** Whoever works now, as what colleagues share knows him; the owner has no entry among the employees. */
export function useSignedIn() {
  const { acting, actorName, isAdmin, access } = useWorkspace()
  return useMemo(() => {
    const { views, approvals, grants } = access
    const depts = visibleRooms(CHAT_ROOMS, { isAdmin, views }).map(({ id }) => id.replace('dept:', ''))
    const department = acting?.department?.trim() ?? ''
    return {
      id: acting?.id ?? 'owner',
      name: actorName,
      isAdmin,
      views,
      grants,
      depts,
      department,
      approvalDepts: approvals,
    }
  }, [acting, actorName, isAdmin, access])
}
