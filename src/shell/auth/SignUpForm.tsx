/*
 * Registers a company owner's account from a form that checks its input before anything is sent.
 * Submitting runs the field rules, then looks at the terms box, then makes the guarded Supabase
 * call. An answer with a session goes straight to the parent; one without a session swaps the form
 * for the panel that waits for the mailed link. The parent hears of that address when the user
 * leaves the panel.
 */
import type { Session } from '@supabase/supabase-js'
import { type FormEvent, useState } from 'react'
import { signUpErrorKey } from '../../foundation/auth/authErrors'
import { FormMessage, formCls, SubmitButton } from '../../foundation/auth/formParts'
import { useGuardedCall } from '../../foundation/auth/useGuardedCall'
import { supabase } from '../../foundation/backend/client'
import { CheckField } from '../../foundation/forms/CheckField'
import { useLanguage } from '../../foundation/text/language'
import { TERMS_VERSION } from '../legal/termsVersion'
import { SignUpFields } from './SignUpFields'
import { SignUpSent } from './SignUpSent'
import { confirmationAddress, type SignUpValues, validateSignUp } from './signUpRules'

const EMPTY: SignUpValues = { fullName: '', companyName: '', businessField: '', email: '', phone: '', password: '' }

interface SignUpFormProps {
  onAuthed: (session: Session) => void
  /** Gets the address whose confirmation is on its way. */
  onRegistered: (email: string) => void
}

export function SignUpForm({ onAuthed, onRegistered }: SignUpFormProps) {
  const { lang, t } = useLanguage()
  const [values, setValues] = useState(EMPTY)
  // Turns true at the first submit and stays so: until then the fields get no errors, afterwards
  // the errors follow the typing.
  const [checked, setChecked] = useState(false)
  const [accepted, setAccepted] = useState(false)
  const [registered, setRegistered] = useState('')
  const { busy, error, setError, send, ready, captcha } = useGuardedCall()
  const errors = validateSignUp(values)

  async function submitSignUp(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    setError('')
    setChecked(true)
    // The keys come in the order in which validateSignUp adds them, so with a bad email and a bad
    // phone the focus goes to the email.
    const [wrong] = Object.keys(errors)
    if (wrong) return event.currentTarget.querySelector<HTMLElement>(`[data-field="${wrong}"] input`)?.focus()
    if (!accepted) return setError('reg_terms_required')
    const email = values.email.trim()
    // The phone state holds the national digits alone: '512345678' leaves as '+966512345678'.
    const data = {
      full_name: values.fullName.trim(),
      company_name: values.companyName.trim(),
      business_field: values.businessField.trim(),
      role: 'owner',
      owner_phone: `+966${values.phone}`,
      terms_version: TERMS_VERSION,
      terms_accepted_at: new Date().toISOString(),
    }
    // The password goes untrimmed, just as its length was measured. A falsy answer leaves the form
    // and its values in place.
    const answer = await send(
      options =>
        supabase.auth.signUp({
          email,
          password: values.password,
          options: { ...options, emailRedirectTo: confirmationAddress(window.location), data },
        }),
      signUpErrorKey,
    )
    if (answer?.session) onAuthed(answer.session)
    else if (answer) setRegistered(email)
  }

  if (registered) return <SignUpSent email={registered} onBack={() => onRegistered(registered)} />

  return (
    <form noValidate onSubmit={submitSignUp}>
      <fieldset disabled={busy} className={formCls}>
        <SignUpFields
          values={values}
          errors={checked ? errors : {}}
          onChange={(field, text) => setValues(last => ({ ...last, [field]: text }))}
        />
        <CheckField
          testId="reg-terms"
          checked={accepted}
          onChange={setAccepted}
          label={
            <>
              {t('reg_terms_prefix')} <LegalLink doc="terms" /> {t('reg_terms_and')}
              {/* The Arabic "and" is written as one word with what follows. */}
              {lang === 'en' && ' '}
              <LegalLink doc="privacy" />
            </>
          }
        />
        <FormMessage testId="reg-error" text={error} />
        {captcha}
        <SubmitButton testId="reg-submit" label="signup_btn" busy={busy} disabled={!ready} />
      </fieldset>
    </form>
  )
}

/**
 * Opens in a new tab, because following this hash in the same tab would make the root router
 * replace the app and drop what was typed.
 */
function LegalLink({ doc }: { doc: 'terms' | 'privacy' }) {
  const { t } = useLanguage()
  return (
    <a
      href={`#/legal/${doc}`}
      target="_blank"
      rel="noopener noreferrer"
      className="font-medium text-brand underline underline-offset-2"
    >
      {t(`legal_${doc}`)}
    </a>
  )
}
