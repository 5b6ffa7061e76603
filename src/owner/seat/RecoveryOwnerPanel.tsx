/*
 * A collapsible reminder for the primary owner to enroll a recovery account. It shows only while
 * the seat status calls him primary, no recovery owner is enrolled and the seller details have no
 * open problem. Enrolling runs a database function and then renews the status, which takes the
 * reminder away once the enrollment is in it.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { showToast } from '../../foundation/kit/notices/toasts'
import { cardCls } from '../../foundation/kit/theme'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { sellerStore } from '../settings/seller'
import { SeatPanel } from './SeatPanel'
import { seatText } from './texts'
import { useSeatStatus } from './useSeatStatus'

/** Reminds the first operator to give a second account of his a seat, until there is one: in a line that he can open. */
export function RecoveryOwnerPanel() {
  const { lang } = useLanguage()
  const { status, renew } = useSeatStatus()
  const [open, setOpen] = useState(false)
  // One thing after the other: without his details he can't even begin.
  const comesLater = useStore(sellerStore, ({ problem }) => problem !== '')
  // Comes after all the hooks, as React requires. A status not yet read also ends here, so nothing
  // flashes up while loading.
  if (!status?.is_primary || status.recovery_enrolled || comesLater) return null

  async function enroll() {
    const { data, error } = await supabase.rpc('enroll_recovery_owner')
    if (error) return error
    showToast(seatText(lang, data.status), 'success')
    // Awaited before returning, so the panel's button stays busy until the status was renewed.
    await renew()
    return null
  }
  // Used only while the recovery user doesn't exist. With an address configured the text asks to
  // create the account (`rec_missing`), without one to have an address approved first
  // (`rec_unapproved`).
  const missing = status.recovery_configured ? 'rec_missing' : 'rec_unapproved'
  return (
    <section data-testid="recovery" className={cardCls}>
      <button
        type="button"
        data-testid="recovery-open"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        className="flex w-full cursor-pointer items-center gap-2 px-3.5 py-1 text-start font-medium text-slate-700 text-xs leading-5 pointer-coarse:py-2"
      >
        <span className="min-w-0 grow truncate">{seatText(lang, 'rec_title')}</span>
        <ChevronDown aria-hidden className={`size-4 shrink-0 transition-transform ${open ? 'rotate-180' : ''}`} />
      </button>
      {open && (
        <SeatPanel
          id="recovery"
          text={seatText(lang, status.recovery_user_exists ? 'rec_body' : missing)}
          label={seatText(lang, 'rec_btn')}
          disabled={!status.recovery_user_exists}
          onTake={enroll}
          className="px-3.5 pb-3"
        />
      )}
    </section>
  )
}
