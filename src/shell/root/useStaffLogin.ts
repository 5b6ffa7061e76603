import { useCallback, useEffect, useState } from 'react'
import type { StaffPermissions } from '../../foundation/access/permissions'
import { supabase } from '../../foundation/backend/client'
import { tenantContext } from '../../foundation/backend/tenantContext'

export interface StaffLogin {
  loading: boolean
  isStaff: boolean
  isAdmin: boolean
  permissions: StaffPermissions | null
  staffId: string | null
  disabled?: boolean
}

export const STAFF_LOGIN_DEFAULTS: StaffLogin = {
  loading: false,
  isStaff: false,
  isAdmin: false,
  permissions: null,
  staffId: null,
}

const ASK_AGAIN_MS = 3000

/**
 * Whether the signed-in account is an employee's own login, and for which company.
 * Only the answer "no such row" makes it a company account: after any other failure this keeps asking,
 * because an employee taken for an owner would work in an empty company.
 */
export function useStaffLogin(userId: string | null): { login: StaffLogin; askAgain: () => void } {
  const [known, setKnown] = useState<{ userId: string; login: StaffLogin } | null>(null)
  const [round, setRound] = useState(0)
  const askAgain = useCallback(() => setRound(last => last + 1), [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again
  useEffect(() => {
    tenantContext.set({ staffUid: null, staffCompany: null })
    if (!userId) return
    let current = true
    let timer: ReturnType<typeof setTimeout>

    async function ask(user: string) {
      const { data, error } = await supabase
        .from('staff_logins')
        .select('staff_id, is_admin, permissions, active, company_id')
        .eq('user_id', user)
        .maybeSingle()
      if (!current) return
      if (error) {
        timer = setTimeout(ask, ASK_AGAIN_MS, user)
        return
      }
      if (!data) return setKnown({ userId: user, login: STAFF_LOGIN_DEFAULTS })

      tenantContext.set({ staffUid: user, staffCompany: data.company_id ?? null })
      const login = { ...STAFF_LOGIN_DEFAULTS, isStaff: true }
      if (data.active === false) return setKnown({ userId: user, login: { ...login, disabled: true } })
      setKnown({
        userId: user,
        login: {
          ...login,
          isAdmin: data.is_admin === true,
          permissions: data.permissions ?? { views: [], approvals: [] },
          staffId: data.staff_id ?? null,
        },
      })
    }

    ask(userId)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [userId, round])

  if (!userId) return { login: STAFF_LOGIN_DEFAULTS, askAgain }
  return { login: known?.userId === userId ? known.login : { ...STAFF_LOGIN_DEFAULTS, loading: true }, askAgain }
}
