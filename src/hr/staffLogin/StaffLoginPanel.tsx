import { KeyRound } from 'lucide-react'
import { useId, useState } from 'react'
import type { StaffPermissions } from '../../foundation/access/permissions'
import { callFunction } from '../../foundation/backend/callFunction'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { StepButton } from '../../foundation/forms/StepButton'
import { Notice } from '../../foundation/kit/Notice'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { showToast } from '../../foundation/kit/toasts'
import { useLanguage } from '../../foundation/text/language'
import { newTemporaryPassword } from './newTemporaryPassword'
import { isLoginEmail, type StaffLoginRequest } from './staffLogin'
import { STAFF_LOGIN_ERRORS, staffLoginText } from './texts'

interface StaffLoginPanelProps {
  /** None for an employee who isn't saved yet. */
  employeeId?: string
  /** As typed in the form around. */
  email: string
  /** As chosen there, saved or not. */
  permissions: Partial<StaffPermissions> | null | undefined
  /** Whoever may not manage permissions only sees it. */
  disabled: boolean
}

/** One press selects it whole. */
const secretCls = 'cursor-text select-all font-mono text-slate-900 text-sm'

const isKnown = (code: string): code is Parameters<typeof STAFF_LOGIN_ERRORS>[1] =>
  Object.hasOwn(STAFF_LOGIN_ERRORS.table, code)

/** An employee's own sign-in. It acts at once, whatever becomes of the form around. */
export function StaffLoginPanel({ employeeId, email, permissions, disabled }: StaffLoginPanelProps) {
  const { lang } = useLanguage()
  const say = (key: Parameters<typeof staffLoginText>[1]) => staffLoginText(lang, key)
  const heading = useId()
  const [password, setPassword] = useState('')
  const [shown, setShown] = useState(false)
  const [isAdmin, setIsAdmin] = useState(false)
  const [handover, setHandover] = useState('')
  const [busy, setBusy] = useState(false)

  const ready = !disabled && !busy && !!employeeId && isLoginEmail(email)

  function generate() {
    setPassword(newTemporaryPassword())
    setShown(true)
  }

  async function send(action: StaffLoginRequest['action']) {
    if (!employeeId) return
    const request: StaffLoginRequest = {
      action,
      email,
      ...(password && { password }),
      staff_id: employeeId,
      is_admin: isAdmin,
      permissions: { views: permissions?.views ?? [], approvals: permissions?.approvals ?? [] },
    }
    setBusy(true)
    const { refusal } = await callFunction('staff-login-provision', { ...request })
    setBusy(false)
    if (refusal !== undefined) {
      showToast(isKnown(refusal) ? STAFF_LOGIN_ERRORS(lang, refusal) : say('failed'))
      return
    }
    // The register has these permissions by now too.
    if (action === 'upsert') sharedTables.employees.renew(0)
    setHandover(action === 'upsert' ? password : '')
    setPassword('')
    setShown(false)
    showToast(say(action === 'upsert' ? 'saved' : 'disabled'), 'success')
  }

  return (
    <section
      aria-labelledby={heading}
      data-testid="staff-login-panel"
      className="rounded-xl border border-slate-200 bg-slate-50 p-4"
    >
      <h3 id={heading} className="flex items-center gap-2 font-semibold text-slate-900 text-sm">
        <KeyRound aria-hidden className="size-4 shrink-0 text-brand" />
        {say('title')}
      </h3>
      <p className="mt-1 mb-3 text-slate-600 text-xs leading-5">{say('about')}</p>
      {!employeeId && (
        <Notice tone="info" testId="staff-login-save-first" className="mb-3">
          {say('save_first')}
        </Notice>
      )}
      <fieldset disabled={disabled}>
        <FieldLabel
          label={say('password')}
          hint={
            <>
              {shown && password && (
                <span className="mb-1 block">
                  <bdi dir="ltr" data-testid="staff-login-pw-shown" className={secretCls}>
                    {password}
                  </bdi>
                </span>
              )}
              {say('temporary')}
            </>
          }
          className="mb-1!"
        >
          <span className="flex flex-wrap gap-2">
            <input
              type="password"
              dir="ltr"
              autoComplete="new-password"
              data-testid="staff-login-password"
              value={password}
              onChange={({ target }) => setPassword(target.value)}
              className={`${inputCls} min-w-48 flex-1`}
            />
            <button type="button" data-testid="staff-login-gen" onClick={generate} className={secondaryBtnCls}>
              {say('generate')}
            </button>
          </span>
        </FieldLabel>
        <CheckField label={say('admin')} checked={isAdmin} onChange={setIsAdmin} testId="staff-login-admin" />
      </fieldset>
      {handover && (
        <Notice tone="good" role="status" testId="staff-login-handover" className="mt-1 mb-3">
          {say('handover')}{' '}
          <bdi dir="ltr" className={`${secretCls} font-bold`}>
            {handover}
          </bdi>
        </Notice>
      )}
      <div className="mt-2 flex flex-wrap gap-2">
        <StepButton testId="staff-login-save" disabled={!ready} onStep={() => send('upsert')} look={secondaryBtnCls}>
          {say('save')}
        </StepButton>
        <StepButton
          testId="staff-login-disable"
          disabled={!ready}
          onStep={() => send('disable')}
          look={secondaryBtnCls}
        >
          {say('disable')}
        </StepButton>
      </div>
    </section>
  )
}
