import { useLayoutEffect, useMemo } from 'react'
import { createStore } from '../store'
import { type Role, roleAccess, type UserAccess } from './permissions'

const texts = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry): entry is string => typeof entry === 'string') : []

/** The branches whose records the user may act on; none listed means all. */
export const branchScope = createStore<{ ids: string[] }>({ ids: [] })

/** The departments for which the user approves, for screens that aren't told. */
export const approvalScope = createStore<{ unlimited: boolean; depts: string[] }>({ unlimited: true, depts: [] })

export const setBranchScope = (ids: unknown): void => branchScope.set({ ids: texts(ids) })

export const setApprovalScope = ({ unlimited = false, depts }: { unlimited?: boolean; depts?: unknown }): void =>
  approvalScope.set({ unlimited, depts: texts(depts) })

export const inBranchScope = (branchId: string | null | undefined, ids = branchScope.get().ids): boolean =>
  ids.length === 0 || (!!branchId && ids.includes(branchId))

export const filterBranchScope = <R extends { id: string }>(rows: R[] = [], ids = branchScope.get().ids): R[] =>
  rows.filter(row => inBranchScope(row.id, ids))

/** What the user may do; the scopes that screens read follow it. */
export function useResolveUserAccess({ isOwner, isAdmin, staff }: Role): UserAccess {
  const staffed = !!staff
  const permissions = staff?.permissions
  const unlimited = isOwner || isAdmin
  const access = useMemo(
    () => roleAccess({ isOwner, isAdmin, staff: staffed ? { permissions } : null }),
    [isOwner, isAdmin, staffed, permissions],
  )
  useLayoutEffect(() => {
    setBranchScope(unlimited ? [] : access.branches)
    setApprovalScope({ unlimited, depts: access.approvals })
  }, [unlimited, access])
  return access
}
