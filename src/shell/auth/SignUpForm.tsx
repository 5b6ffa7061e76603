import type { Session } from '@supabase/supabase-js'
import { type ComponentProps, type FormEvent, type ReactNode, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { FieldLabel } from '../../foundation/kit/FieldLabel'
import { PasswordInput } from '../../foundation/kit/fields'
import { inputCls, primaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { toLatinDigits } from '../../foundation/text/numbers'
import { TERMS_VERSION } from '../legal/termsVersion'
import { signUpErrorKey } from './authErrors'
import { FormMessage } from './FormMessage'
import { SignUpSent } from './SignUpSent'
import { confirmationAddress, type SignUpValues, validateSignUp } from './signUpRules'
import { useGuardedCall } from './useGuardedCall'

const EMPTY: SignUpValues = { fullName: '', companyName: '', businessField: '', email: '', phone: '', password: '' }

interface SignUpFormProps {
  onAuthed: (session: Session) => void
  /** Gets the address whose confirmation is on its way. */
  onRegistered: (email: string) => void
}

export function SignUpForm({ onAuthed, onRegistered }: SignUpFormProps) {
  const { t } = useLanguage()
  const [values, setValues] = useState(EMPTY)
  const [checked, setChecked] = useState(false)
  const [accepted, setAccepted] = useState(false)
  const [registered, setRegistered] = useState('')
  const { busy, error, setError, send, ready, captcha } = useGuardedCall()
  const errors = validateSignUp(values)

  async function submitSignUp(event: FormEvent) {
    event.preventDefault()
    setError('')
    setChecked(true)
    if (Object.keys(errors).length > 0) return
    if (!accepted) return setError('reg_terms_required')
    const email = values.email.trim()
    const data = {
      full_name: values.fullName.trim(),
      company_name: values.companyName.trim(),
      business_field: values.businessField.trim(),
      role: 'owner',
      owner_phone: `+966${values.phone}`,
      terms_version: TERMS_VERSION,
      terms_accepted_at: new Date().toISOString(),
    }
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

  const change = (field: keyof SignUpValues, text: string) => setValues(last => ({ ...last, [field]: text }))

  const field = (name: keyof SignUpValues, labelKey: string, control: ReactNode, hint?: string) => (
    <div className="[&>label]:mb-0">
      <FieldLabel label={t(labelKey)}>{control}</FieldLabel>
      {hint && <p className="mt-1.5 text-slate-500 text-xs leading-5">{hint}</p>}
      {checked && errors[name] && (
        <p id={`err-${name}`} data-testid={`err-${name}`} className="mt-1.5 text-rose-700 text-xs leading-5">
          {t(errors[name])}
        </p>
      )}
    </div>
  )

  const input = (name: keyof SignUpValues, attributes: ComponentProps<'input'> & { 'data-testid': string }) => (
    <input
      aria-invalid={checked && !!errors[name]}
      aria-describedby={checked && errors[name] ? `err-${name}` : undefined}
      value={values[name]}
      onChange={({ target }) => change(name, target.value)}
      className={inputCls}
      {...attributes}
    />
  )

  return (
    <form noValidate onSubmit={submitSignUp}>
      <fieldset disabled={busy} className="grid gap-4">
        {field('fullName', 'full_name', input('fullName', { 'data-testid': 'reg-fullname', autoComplete: 'name' }))}
        {field(
          'companyName',
          'reg_company_name',
          input('companyName', { 'data-testid': 'reg-company', autoComplete: 'organization' }),
        )}
        {field(
          'businessField',
          'reg_business_field',
          input('businessField', { 'data-testid': 'reg-field', placeholder: t('reg_business_field_ph') }),
        )}
        {field(
          'email',
          'email',
          input('email', { 'data-testid': 'reg-email', type: 'email', dir: 'ltr', autoComplete: 'email' }),
        )}
        {field(
          'phone',
          'reg_phone',
          <span dir="ltr" className="flex">
            <span className="rounded-s-lg border border-slate-300 border-e-0 bg-slate-50 px-3 py-2 text-slate-600 text-sm">
              +966
            </span>
            {input('phone', {
              'data-testid': 'reg-phone',
              type: 'tel',
              inputMode: 'numeric',
              autoComplete: 'tel-national',
              placeholder: '5XXXXXXXX',
              onChange: ({ target }) => change('phone', toLatinDigits(target.value).replace(/\D/g, '').slice(0, 9)),
              className: `${inputCls} rounded-s-none`,
            })}
          </span>,
          t('reg_phone_hint'),
        )}
        {field(
          'password',
          'password',
          <PasswordInput
            testId="reg-password"
            autoComplete="new-password"
            value={values.password}
            onChange={({ target }) => change('password', target.value)}
          />,
        )}
        <label className="flex items-start gap-2.5 text-slate-700 text-sm leading-6">
          <input
            type="checkbox"
            data-testid="reg-terms"
            checked={accepted}
            onChange={({ target }) => setAccepted(target.checked)}
            className="mt-1 size-4 shrink-0 accent-brand"
          />
          <span>
            {t('reg_terms_prefix')} <LegalLink doc="terms" /> {t('reg_terms_and')} <LegalLink doc="privacy" />
          </span>
        </label>
        <FormMessage testId="reg-error" text={error} />
        {captcha}
        <button
          type="submit"
          data-testid="reg-submit"
          disabled={busy || !ready}
          className={`${primaryBtnCls} w-full py-2.5`}
        >
          {t(busy ? 'doing' : 'signup_btn')}
        </button>
      </fieldset>
    </form>
  )
}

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
