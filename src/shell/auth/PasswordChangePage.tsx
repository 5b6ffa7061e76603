/*
 * Lets a signed-in user set a new password, typed twice. The save checks both entries here, then
 * updates the account, then ends the user's other sessions, and only after that calls onDone. A
 * failed check or update leaves the page open with its message, and the reason given by the caller
 * changes nothing but the explanation under the heading.
 */
import { KeyRound } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { newPasswordErrorKey } from '../../foundation/auth/authErrors'
import { FormMessage, formCls, GateHeading, SubmitButton } from '../../foundation/auth/formParts'
import { supabase } from '../../foundation/backend/client'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { PasswordInput } from '../../foundation/forms/fields'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { AuthFrame } from './AuthFrame'
import { PASSWORD_MIN } from './signUpRules'

interface PasswordChangePageProps {
  onDone: () => void
  onCancel: () => void
  /** Why it is asked for. */
  reason?: 'force_change_note' | 'own_password_note' | 'reset_desc'
}

export function PasswordChangePage({ onDone, onCancel, reason = 'reset_desc' }: PasswordChangePageProps) {
  const { t } = useLanguage()
  const [password, setPassword] = useState('')
  const [repeated, setRepeated] = useState('')
  const [error, setError] = useState('')
  const [busy, setBusy] = useState(false)

  // Takes over from the browser's own submit, which would reload the page. The form is noValidate,
  // so the checks below are the ones that count.
  async function save(event: FormEvent) {
    event.preventDefault()
    setError('')
    // Length comes before the comparison: two different entries that are both too short report the
    // length first. Either way no request is made.
    if (password.length < PASSWORD_MIN) return setError('reset_too_short')
    if (password !== repeated) return setError('reset_mismatch')
    setBusy(true)
    // The new password and the cleared must_change_password flag travel in one update, so the
    // account is not left with a new password and a demand to change it.
    const { error } = await supabase.auth.updateUser({
      password,
      data: { must_change_password: false, password_from: null },
    })
    if (error) {
      // Released on failure only. After a success the button stays busy while the other sessions
      // are ended, which prevents a second submit.
      setBusy(false)
      return setError(newPasswordErrorKey(error))
    }
    // Whoever knew the old password may still be signed in elsewhere.
    await supabase.auth.signOut({ scope: 'others' }).catch(() => {})
    // Reached even if ending the other sessions was rejected, since the password is changed by
    // then. The scope leaves the session of this page signed in.
    onDone()
  }

  return (
    <AuthFrame>
      <GateHeading icon={KeyRound} title="reset_title" text={reason} />
      <form noValidate onSubmit={save} className={formCls}>
        <FieldLabel label={t('reset_new_password')}>
          <PasswordInput
            testId="reset-pw"
            autoComplete="new-password"
            value={password}
            onChange={({ target }) => setPassword(target.value)}
          />
        </FieldLabel>
        <FieldLabel label={t('reset_confirm_password')}>
          <PasswordInput
            testId="reset-pw2"
            autoComplete="new-password"
            value={repeated}
            onChange={({ target }) => setRepeated(target.value)}
          />
        </FieldLabel>
        <p className="text-slate-600 text-sm leading-6">{t('reset_elsewhere')}</p>
        <FormMessage testId="reset-error" text={error} />
        <SubmitButton testId="reset-submit" label="reset_submit" busy={busy} />
        <button type="button" onClick={onCancel} className={secondaryBtnCls}>
          {t('forgot_back')}
        </button>
      </form>
    </AuthFrame>
  )
}
