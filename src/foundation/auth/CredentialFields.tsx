/*
 * Renders an email and a password input whose values live in the parent, which hears of every
 * change through the two callbacks.
 */
import { FieldLabel } from '../forms/FieldLabel'
import { PasswordInput } from '../forms/fields'
import { inputCls } from '../kit/theme'
import { useLanguage } from '../text/language'

interface CredentialFieldsProps {
  /** Begins the test ids: "-email" and "-password". */
  id: string
  /**
   * Shown and reported as typed; nothing is trimmed here.
   */
  email: string
  onEmail: (email: string) => void
  password: string
  onPassword: (password: string) => void
}

/** What an account is opened with, as browsers know it. */
export function CredentialFields({ id, email, onEmail, password, onPassword }: CredentialFieldsProps) {
  const { t } = useLanguage()
  // A fragment adds no element of its own, so both fields become direct children of the
  // surrounding form and take part in its grid or spacing.
  return (
    <>
      <FieldLabel label={t('email')}>
        <input
          type="email"
          dir="ltr"
          required
          autoComplete="username"
          data-testid={`${id}-email`}
          value={email}
          onChange={({ target }) => onEmail(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={t('password')}>
        <PasswordInput
          testId={`${id}-password`}
          autoComplete="current-password"
          value={password}
          onChange={({ target }) => onPassword(target.value)}
        />
      </FieldLabel>
    </>
  )
}
