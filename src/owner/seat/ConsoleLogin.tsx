import { useState } from 'react'
import { AuthCard } from '../../foundation/auth/AuthCard'
import { signInErrorKey } from '../../foundation/auth/authErrors'
import { FormMessage, formCls, SubmitButton } from '../../foundation/auth/formParts'
import { useGuardedCall } from '../../foundation/auth/useGuardedCall'
import { supabase } from '../../foundation/backend/client'
import { CheckedForm } from '../../foundation/forms/CheckedForm'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { PasswordInput } from '../../foundation/forms/fields'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { seatText } from './texts'

/** Signs in. The page around hears of the new session by itself. */
export function ConsoleLogin() {
  const { lang, t } = useLanguage()
  const [email, setEmail] = useState('')
  const [password, setPassword] = useState('')
  const { busy, error, send, ready, captcha } = useGuardedCall()
  const signIn = () =>
    send(
      options => supabase.auth.signInWithPassword({ email: email.trim(), password, options }),
      refusal => signInErrorKey(refusal),
    )

  return (
    <AuthCard>
      <header className="mb-6 text-center">
        <h1 data-testid="login-title" className="font-semibold text-slate-900 text-xl">
          {seatText(lang, 'login_title')}
        </h1>
        <p className="mt-1 text-slate-600 text-sm">{seatText(lang, 'login_sub')}</p>
      </header>
      <CheckedForm onSend={signIn} className={formCls}>
        <FieldLabel label={t('email')}>
          <input
            type="email"
            dir="ltr"
            required
            autoComplete="username"
            data-testid="login-email"
            value={email}
            onChange={({ target }) => setEmail(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={t('password')}>
          <PasswordInput
            testId="login-password"
            autoComplete="current-password"
            value={password}
            onChange={({ target }) => setPassword(target.value)}
          />
        </FieldLabel>
        <FormMessage testId="login-error" text={error} />
        {captcha}
        <SubmitButton testId="login-submit" label="login_btn" busy={busy} disabled={!ready} />
      </CheckedForm>
    </AuthCard>
  )
}
