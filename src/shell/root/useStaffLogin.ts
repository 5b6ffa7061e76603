import { useCallback, useEffect, useState } from 'react'
import type { StaffPermissions } from '../../foundation/access/permissions'
import { supabase } from '../../foundation/backend/client'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'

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
/** Rights are given and taken, and people dismissed, while their pages are open. */
export const FOLLOWED_EVERY_MS = 20_000

interface Known {
  userId: string
  login: StaffLogin
}

/**
 * Whether the signed-in account is an employee's own login, and for which company.
 * Only the answer "no such row" makes it a company account: after any other failure this keeps asking,
 * because an employee taken for an owner would work in an empty company.
 */
export function useStaffLogin(userId: string | null): { login: StaffLogin; askAgain: () => void } {
  const [known, setKnown] = useState<Known | null>(null)
  const [round, setRound] = useState(0)
  const askAgain = useCallback(() => setRound(last => last + 1), [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again
  useEffect(() => {
    tenantContext.set({ staffUid: null, staffCompany: null })
    if (!userId) return
    let current = true
    let timer: ReturnType<typeof setTimeout>

    async function ask(user: string) {
      const answer = await readLogin(user)
      if (!current) return
      if (!answer) {
        timer = setTimeout(ask, ASK_AGAIN_MS, user)
        return
      }
      if (answer.login.isStaff) tenantContext.set({ staffUid: user, staffCompany: answer.company })
      setKnown({ userId: user, login: answer.login })
    }

    ask(userId)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [userId, round])

  const isStaff = known?.userId === userId && known?.login.isStaff
  const follow = useCallback(async () => {
    const answer = userId ? await readLogin(userId) : null
    if (!answer?.login.isStaff) return
    const { login } = answer
    // All of the workspace is drawn from it, so it stays the same object until something about it changes.
    setKnown(last =>
      last?.userId !== userId || JSON.stringify(last.login) === JSON.stringify(login) ? last : { userId, login },
    )
  }, [userId])
  useAskedAgain(isStaff ? follow : null, FOLLOWED_EVERY_MS)

  if (!userId) return { login: STAFF_LOGIN_DEFAULTS, askAgain }
  return { login: known?.userId === userId ? known.login : { ...STAFF_LOGIN_DEFAULTS, loading: true }, askAgain }
}

/** Null without an answer. */
async function readLogin(userId: string): Promise<{ login: StaffLogin; company: string | null } | null> {
  const { data, error } = await supabase
    .from('staff_logins')
    .select('staff_id, is_admin, permissions, active, company_id')
    .eq('user_id', userId)
    .maybeSingle()
  if (error) return null
  if (!data) return { login: STAFF_LOGIN_DEFAULTS, company: null }
  const login = { ...STAFF_LOGIN_DEFAULTS, isStaff: true }
  return {
    company: data.company_id ?? null,
    login:
      data.active === false
        ? { ...login, disabled: true }
        : {
            ...login,
            isAdmin: data.is_admin === true,
            permissions: data.permissions ?? { views: [], approvals: [] },
            staffId: data.staff_id ?? null,
          },
  }
}
