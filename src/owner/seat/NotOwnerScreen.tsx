/*
 * Tells a signed-in user that his account holds no seat, shows which account that is and lets him
 * leave. If the seat status says that he may claim the first seat, a panel for it appears above.
 * Claiming runs a database function; on success the parent is told through `onClaimed`, on failure
 * the panel shows the reason.
 */
import { ShieldX } from 'lucide-react'
import { AuthCard } from '../../foundation/auth/AuthCard'
import { supabase } from '../../foundation/backend/client'
import { showToast } from '../../foundation/kit/notices/toasts'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { consoleText } from '../texts'
import { SeatPanel } from './SeatPanel'
import { seatText } from './texts'
import { useSeatStatus } from './useSeatStatus'

interface NotOwnerScreenProps {
  email: string
  onClaimed: () => void
  onLeave: () => void
}

/** For a user who holds no seat; on a new installation the approved one takes the first here. */
export function NotOwnerScreen({ email, onClaimed, onLeave }: NotOwnerScreenProps) {
  const { lang } = useLanguage()
  // Until a status is there, the claim panel stays hidden and the rest of the screen shows
  // already.
  const { status } = useSeatStatus()

  // Follows the contract of `SeatPanel`: it returns the error to be shown, or null once the seat
  // is taken.
  async function claim() {
    const { data, error } = await supabase.rpc('claim_initial_platform_owner')
    if (error) return error
    // The status the server returns is used as a text key, so each one it can give needs an entry
    // in `seatText`: 'claimed' reads "Platform-owner account activated".
    showToast(seatText(lang, data.status), 'success')
    onClaimed()
    return null
  }

  return (
    <AuthCard>
      {status?.can_claim === true && (
        <SeatPanel
          id="claim"
          title={seatText(lang, 'claim_title')}
          text={seatText(lang, 'claim_body')}
          label={seatText(lang, 'claim_btn')}
          onTake={claim}
          className="mb-6 border-slate-200 border-b pb-6"
        />
      )}
      <section data-testid="not-owner" className="grid justify-items-center gap-3 text-center">
        <span className="grid size-12 place-content-center rounded-2xl bg-slate-100 text-slate-600">
          <ShieldX aria-hidden className="size-6" />
        </span>
        <h1 className="text-balance font-semibold text-lg text-slate-900">{seatText(lang, 'not_owner_title')}</h1>
        <p className="text-balance text-slate-600 text-sm leading-6">{seatText(lang, 'not_owner_body')}</p>
        <bdi dir="ltr" className="text-slate-800 text-sm">
          {email}
        </bdi>
        <button
          type="button"
          data-testid="not-owner-signout"
          onClick={onLeave}
          className={`${secondaryBtnCls} mt-2 w-full`}
        >
          {consoleText(lang, 'sign_out')}
        </button>
      </section>
    </AuthCard>
  )
}
