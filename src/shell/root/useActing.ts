import type { User } from '@supabase/supabase-js'
import { useState } from 'react'
import type { Employee } from '../../foundation/backend/schema'
import type { StaffLogin } from './useStaffLogin'

const ACTIVE_STAFF_KEY = 'erp_active_staff_id'

/** The employee who works now: one of the register, or as much as is known of a login without an entry there. */
export interface ActingEmployee extends Partial<Employee> {
  id: string
  name: string
}

function rememberActive(id: string | null): void {
  try {
    if (id) sessionStorage.setItem(ACTIVE_STAFF_KEY, id)
    else sessionStorage.removeItem(ACTIVE_STAFF_KEY)
  } catch {
    // Nothing reads it back; it only tells other tools of this tab who is working.
  }
}

/** Who stands at a shared login, since the gate was last passed. */
export function useActing(user: User | null, staffLogin: StaffLogin, employees: Employee[]) {
  const [chosen, setChosen] = useState<{ userId?: string; employeeId: string | null; admin: boolean }>({
    employeeId: null,
    admin: false,
  })
  // What was unlocked under one account counts for nothing under the next.
  const valid = chosen.userId !== undefined && chosen.userId === user?.id
  const employeeId = valid ? chosen.employeeId : null

  function choose(id: string | null, admin: boolean) {
    setChosen({ userId: user?.id, employeeId: id, admin })
    rememberActive(id)
  }

  function actingEmployee(): ActingEmployee | null {
    if (user && staffLogin.isStaff && !staffLogin.disabled) {
      const known = employees.find(employee => employee.id === staffLogin.staffId)
      const unknown = { id: staffLogin.staffId ?? user.id, name: user.email ?? '', active: true }
      return { ...(known ?? unknown), permissions: staffLogin.permissions }
    }
    return employees.find(employee => employee.id === employeeId && employee.active !== false) ?? null
  }

  return {
    acting: actingEmployee(),
    adminUnlocked: valid && chosen.admin,
    unlock: (employee: { id: string }) => choose(employee.id, false),
    unlockAdmin: () => choose(null, true),
    lock: () => choose(null, false),
  }
}
