/*
 * Draws the fields of the registration form without holding any state. Values and errors come from
 * the parent, and a change goes back as the field's name with its whole new text, so the parent
 * decides what is stored and when an error shows. The phone is the exception in what it reports:
 * its text is reduced to the national digits first, and the country code stands as a fixed label
 * before the input.
 */
import type { ReactNode } from 'react'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { type FieldChange, PasswordInput } from '../../foundation/forms/fields'
import { inputCls } from '../../foundation/kit/theme'
import type { TextKey } from '../../foundation/text/dictionary'
import { useLanguage } from '../../foundation/text/language'
import { toLatinDigits } from '../../foundation/text/numbers'
import type { SignUpErrors, SignUpValues } from './signUpRules'

/**
 * Ties the fields to the values: a name that SignUpValues lacks does not compile.
 */
type FieldName = keyof SignUpValues

interface SignUpFieldsProps {
  values: SignUpValues
  /** Those to show. */
  errors: SignUpErrors
  onChange: (field: FieldName, text: string) => void
}

/** The 9 digits that follow the country code, however the number was written: 0512345678, +966 51 234 5678. */
const mobileDigits = (typed: string) =>
  toLatinDigits(typed)
    .replace(/\D/g, '')
    .replace(/^(00)?966/, '')
    .replace(/^0/, '')
    .slice(0, 9)

/**
 * The phone input runs its text through mobileDigits on each change. "00966512345678" loses 00966
 * and gives 512345678. "+966 0512345678" loses the country code first and then the 0, with the
 * same result; in the other order that 0 would remain. A single 0 typed at the start vanishes at
 * once.
 */
export function SignUpFields({ values, errors, onChange }: SignUpFieldsProps) {
  const { t } = useLanguage()

  // What the inputs have in common. It is spread first, so a property written after it wins, which
  // is how the phone replaces onChange with its own.
  const field = (name: FieldName) => ({
    required: true,
    value: values[name],
    onChange: ({ target }: FieldChange) => onChange(name, target.value),
  })

  return (
    <>
      <Labelled name="fullName" label="full_name" errors={errors}>
        <input {...field('fullName')} data-testid="reg-fullname" autoComplete="name" className={inputCls} />
      </Labelled>
      <Labelled name="companyName" label="reg_company_name" errors={errors}>
        <input {...field('companyName')} data-testid="reg-company" autoComplete="organization" className={inputCls} />
      </Labelled>
      <Labelled name="businessField" label="reg_business_field" errors={errors}>
        <input
          {...field('businessField')}
          data-testid="reg-field"
          placeholder={t('reg_business_field_ph')}
          className={inputCls}
        />
      </Labelled>
      <Labelled name="email" label="email" errors={errors}>
        <input
          {...field('email')}
          data-testid="reg-email"
          type="email"
          dir="ltr"
          autoComplete="email"
          className={inputCls}
        />
      </Labelled>
      <Labelled name="phone" label="reg_phone" hint="reg_phone_hint" errors={errors}>
        <span dir="ltr" className="flex">
          <span className="flex items-center rounded-s-lg border border-slate-300 border-e-0 bg-slate-50 px-3 text-slate-600 text-sm">
            +966
          </span>
          <input
            {...field('phone')}
            data-testid="reg-phone"
            type="tel"
            inputMode="numeric"
            autoComplete="tel-national"
            placeholder="5XXXXXXXX"
            onChange={({ target }) => onChange('phone', mobileDigits(target.value))}
            className={`${inputCls} rounded-s-none text-left`}
          />
        </span>
      </Labelled>
      <Labelled name="password" label="password" errors={errors}>
        <PasswordInput {...field('password')} testId="reg-password" autoComplete="new-password" />
      </Labelled>
    </>
  )
}

interface LabelledProps {
  name: FieldName
  label: TextKey
  /**
   * Left out for fields that need no explanation; the label then gets undefined and no translated
   * text.
   */
  hint?: TextKey
  errors: SignUpErrors
  children: ReactNode
}

/**
 * Puts a label, an optional hint and the field's error around one input. The name does three jobs:
 * it picks the error, marks the wrapper as data-field and forms the test id, such as
 * err-companyName.
 */
function Labelled({ name, label, hint, errors, children }: LabelledProps) {
  const { t } = useLanguage()
  // Holds a text key, or nothing while the parent has no error to show for this field.
  const error = errors[name]
  return (
    <div data-field={name} className="*:mb-0">
      <FieldLabel label={t(label)} hint={hint && t(hint)} error={error && t(error)} errorTestId={`err-${name}`}>
        {children}
      </FieldLabel>
    </div>
  )
}
