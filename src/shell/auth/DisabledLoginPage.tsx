/*
 * Tells somebody whose login is switched off why they can go no further, and offers one way out:
 * the button calls the caller's onLogout, so the signing out itself happens there and not in this
 * component.
 */
import { Ban, LogOut } from 'lucide-react'
import { AuthCard } from '../../foundation/auth/AuthCard'
import { GateHeading } from '../../foundation/auth/formParts'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'

/** For an employee whose own login was switched off. */
export function DisabledLoginPage({ onLogout }: { onLogout: () => void }) {
  const { t } = useLanguage()
  return (
    <AuthCard>
      <GateHeading icon={Ban} title="login_disabled_title" text="login_disabled_body" />
      <button type="button" data-testid="disabled-logout" onClick={onLogout} className={`${secondaryBtnCls} w-full`}>
        <LogOut aria-hidden className="size-4 rtl:-scale-x-100" />
        {t('logout')}
      </button>
    </AuthCard>
  )
}
