import { LogOut, ShieldCheck, UserRoundKey } from 'lucide-react'
import { useState } from 'react'
import { AuthCard } from '../../foundation/auth/AuthCard'
import { GateHeading } from '../../foundation/auth/formParts'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { AdminUnlock } from './AdminUnlock'
import { PinUnlock } from './PinUnlock'
import { type RosterEntry, useRoster } from './useRoster'

interface StaffGateProps {
  /** Of the company account that is signed in. */
  accountEmail: string
  onUnlock: (employee: RosterEntry) => void
  /** The account's password was given again. */
  onAdminUnlock: () => void
  onLogout: () => void
  /** The company's employees couldn't be read, so nobody is let in by PIN before `onRetry` has read them. */
  failed?: boolean
  onRetry?: () => void
}

/** On a device that several employees share: who is standing there? */
export function StaffGate({ accountEmail, onUnlock, onAdminUnlock, onLogout, failed, onRetry }: StaffGateProps) {
  const { t } = useLanguage()
  const [asAdmin, setAsAdmin] = useState(false)
  const roster = useRoster()

  function retry() {
    onRetry?.()
    roster.reload()
  }

  return (
    <AuthCard>
      <GateHeading
        icon={asAdmin ? ShieldCheck : UserRoundKey}
        title="staff_gate_title"
        text={asAdmin ? 'gate_admin_hint' : 'staff_gate_desc'}
      />
      {asAdmin ? (
        <AdminUnlock accountEmail={accountEmail} onUnlock={onAdminUnlock} onBack={() => setAsAdmin(false)} />
      ) : (
        <>
          <PinUnlock roster={failed ? 'failed' : roster.entries} onUnlock={onUnlock} onRetry={retry} />
          <button
            type="button"
            data-testid="gate-admin-btn"
            onClick={() => setAsAdmin(true)}
            className={`${secondaryBtnCls} mt-5 w-full`}
          >
            {t('gate_admin_btn')}
          </button>
        </>
      )}
      <button
        type="button"
        data-testid="gate-logout"
        onClick={onLogout}
        className="mx-auto mt-5 flex cursor-pointer items-center gap-2 text-slate-600 text-sm hover:text-slate-900"
      >
        <LogOut aria-hidden className="size-4 rtl:-scale-x-100" />
        {t('logout')}
      </button>
    </AuthCard>
  )
}
