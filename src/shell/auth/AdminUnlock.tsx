import { useState } from 'react'
import { accountPasswordErrorKey } from '../../foundation/auth/authErrors'
import { FormMessage, formCls, SubmitButton } from '../../foundation/auth/formParts'
import { useGuardedCall } from '../../foundation/auth/useGuardedCall'
import { supabase } from '../../foundation/backend/client'
import { CheckedForm } from '../../foundation/forms/CheckedForm'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { toLatinDigits } from '../../foundation/text/numbers'

interface AdminUnlockProps {
  accountEmail: string
  onUnlock: () => void
  onBack: () => void
}

/** The company account's password opens the shared device with all rights. */
export function AdminUnlock({ accountEmail, onUnlock, onBack }: AdminUnlockProps) {
  const { t } = useLanguage()
  const [password, setPassword] = useState('')
  const { busy, error, setError, send, ready, captcha } = useGuardedCall()

  async function unlock() {
    const answer = await send(
      options => supabase.auth.signInWithPassword({ email: accountEmail, password, options }),
      accountPasswordErrorKey,
    )
    if (answer) onUnlock()
  }

  return (
    <CheckedForm onSend={unlock} className={formCls}>
      <p dir="ltr" className="break-all rounded-lg bg-slate-50 px-3 py-2 text-center text-slate-700 text-sm">
        {accountEmail}
      </p>
      <FieldLabel label={t('password')}>
        <input
          // biome-ignore lint/a11y/noAutofocus: the user asked for this field
          autoFocus
          required
          dir="ltr"
          type="password"
          autoComplete="current-password"
          data-testid="gate-admin-password"
          value={password}
          onChange={({ target }) => {
            // As every other password field does.
            setPassword(toLatinDigits(target.value))
            setError('')
          }}
          className={inputCls}
        />
      </FieldLabel>
      <FormMessage testId="gate-error" text={error} />
      {captcha}
      <SubmitButton testId="gate-admin-submit" label="unlock" busy={busy} disabled={!ready} />
      <button type="button" onClick={onBack} className={secondaryBtnCls}>
        {t('gate_back_to_staff')}
      </button>
    </CheckedForm>
  )
}
