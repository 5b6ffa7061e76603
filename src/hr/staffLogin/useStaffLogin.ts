import { useState } from 'react'
import type { StaffPermissions } from '../../foundation/access/permissions'
import { callFunction } from '../../foundation/backend/callFunction'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { showToast } from '../../foundation/kit/notices/toasts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { isLoginEmail, MIN_PASSWORD_LENGTH, type StaffLoginRequest } from './staffLogin'
import { STAFF_LOGIN_ERRORS, staffLoginText } from './texts'

interface LoginOf {
  employeeId: string
  /** As typed in the form around. */
  email: string
  /** As the form found it. */
  storedEmail?: string | null
  /** As chosen there, saved or not. */
  permissions: Partial<StaffPermissions> | null | undefined
  /** Whoever may not manage permissions changes nothing here. */
  disabled: boolean
  /** The employee isn't active, or has no access: the login waits for him. */
  isAway?: boolean
}

const isKnown = (code: string): code is Parameters<typeof STAFF_LOGIN_ERRORS>[1] =>
  Object.hasOwn(STAFF_LOGIN_ERRORS.table, code)

/** An employee's own sign-in, as a form fills it in and sends it. */
export function useStaffLogin({ employeeId, email, storedEmail, permissions, disabled, isAway }: LoginOf) {
  const { lang } = useLanguage()
  const logins = useFigures('staff_login_states', disabled ? null : {})
  const stored = logins.figures?.find(({ staff_id }) => staff_id === employeeId)
  const [password, setPassword] = useState('')
  /** What was chosen here. Until then it is what is stored. */
  const [chosen, setAdmin] = useState<boolean>()
  const isAdmin = chosen ?? stored?.is_admin ?? false

  const isOff = stored?.active === false

  /** `opens`: one that is shown as disabled works again. */
  async function send(action: StaffLoginRequest['action'], opens = false): Promise<boolean> {
    const request: StaffLoginRequest = {
      action,
      email,
      ...(password && { password }),
      staff_id: employeeId,
      ...(chosen !== undefined && { is_admin: chosen }),
      ...(isOff && opens && { opens }),
      permissions: { views: permissions?.views ?? [], approvals: permissions?.approvals ?? [] },
    }
    const { refusal, reason } = await callFunction('staff-login-provision', { ...request })
    if (refusal !== undefined) {
      const text = isKnown(refusal) ? STAFF_LOGIN_ERRORS(lang, refusal) : staffLoginText(lang, 'failed')
      showToast(fillTemplate(text, { name: apart(reason ?? '') }))
      return false
    }
    // The register has these permissions by now too.
    if (action === 'upsert') sharedTables.employees.renew(0)
    logins.retry()
    setPassword('')
    setAdmin(undefined)
    return true
  }

  const addressOf = (typed: string | null | undefined) => (typed ?? '').trim().toLowerCase()
  const isMoved = stored !== undefined && addressOf(email) !== addressOf(storedEmail)
  const isPromoted = chosen !== undefined && chosen !== (stored?.is_admin ?? false)
  /** Something was entered that the login has to hear of. */
  const isChanged = !disabled && (password !== '' || isPromoted || isMoved)
  /** Why that can't be sent. */
  function fault(): string | null {
    if (!isChanged) return null
    if (!isLoginEmail(email)) return STAFF_LOGIN_ERRORS(lang, 'bad_email')
    const isMissing = password === '' && logins.figures !== null && !stored
    const isWeak = password !== '' && password.length < MIN_PASSWORD_LENGTH
    return isMissing || isWeak ? STAFF_LOGIN_ERRORS(lang, 'weak_password') : null
  }

  /** It was disabled by hand. */
  const isStopped = isOff && !isAway
  return { password, setPassword, isAdmin, setAdmin, isChanged, isStopped, fault, send }
}
export type StaffLogin = ReturnType<typeof useStaffLogin>
