import type { User } from '@supabase/supabase-js'
import { useCallback, useEffect, useMemo, useState } from 'react'
import type { Employee } from '../../foundation/backend/schema'
import { ACTIVE_STAFF_KEY } from '../../foundation/backend/tenantContext'
import { remember } from '../../foundation/remember'
import type { ActingEmployee } from '../../foundation/workspace'
import type { StaffLogin } from './useStaffLogin'

/** No right follows from it. It tells the audit log and other tools of this tab who is working. */
const rememberActive = (id: string | null): void => remember(ACTIVE_STAFF_KEY, id, 'tab')

/** Who stands at a shared login, since the gate was last passed. */
export function useActing(user: User | null, staffLogin: StaffLogin, employees: Employee[]) {
  const [chosen, setChosen] = useState<{ userId?: string; employeeId: string | null; admin: boolean }>({
    employeeId: null,
    admin: false,
  })
  const userId = user?.id
  const email = user?.email
  // What was unlocked under one account counts for nothing under the next.
  const valid = chosen.userId !== undefined && chosen.userId === userId
  const employeeId = valid ? chosen.employeeId : null
  // biome-ignore lint/correctness/useExhaustiveDependencies: forgotten whenever the account changes
  useEffect(() => rememberActive(null), [userId])

  // The same object until something about the person changes: all of the workspace is drawn from it.
  const acting = useMemo((): ActingEmployee | null => {
    const { isStaff, disabled, staffId, permissions } = staffLogin
    if (userId && isStaff && !disabled) {
      const known = employees.find(employee => employee.id === staffId)
      return { ...(known ?? { id: staffId ?? userId, name: email ?? '', active: true }), permissions }
    }
    return (
      employees.find(({ id, active, has_login }) => id === employeeId && active !== false && has_login !== false) ??
      null
    )
  }, [userId, email, staffLogin, employees, employeeId])

  const choose = useCallback(
    (id: string | null, admin: boolean) => {
      setChosen({ userId, employeeId: id, admin })
      rememberActive(id)
    },
    [userId],
  )

  return {
    acting,
    isChosen: employeeId !== null,
    adminUnlocked: valid && chosen.admin,
    unlock: (employee: { id: string }) => choose(employee.id, false),
    unlockAdmin: () => choose(null, true),
    lock: useCallback(() => choose(null, false), [choose]),
  }
}
