import { Ban, LogOut } from 'lucide-react'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { AuthCard } from './AuthCard'

/** For an employee whose own login was switched off. */
export function DisabledLoginPage({ onLogout }: { onLogout: () => void }) {
  const { t } = useLanguage()
  return (
    <AuthCard>
      <div data-testid="login-disabled" className="grid justify-items-center gap-3 text-center">
        <span className="grid size-12 place-content-center rounded-2xl bg-rose-50 text-rose-700">
          <Ban aria-hidden className="size-6" />
        </span>
        <h1 className="font-semibold text-slate-900 text-xl">{t('login_disabled_title')}</h1>
        <p className="text-slate-600 text-sm leading-6">{t('login_disabled_body')}</p>
        <button type="button" data-testid="logout" onClick={onLogout} className={`${secondaryBtnCls} mt-3 w-full`}>
          <LogOut aria-hidden className="size-4 rtl:-scale-x-100" />
          {t('logout')}
        </button>
      </div>
    </AuthCard>
  )
}
