import { supabase } from '../../foundation/backend/client'
import { cardCls } from '../../foundation/kit/theme'
import { showToast } from '../../foundation/kit/toasts'
import { useLanguage } from '../../foundation/text/language'
import { SeatPanel } from './SeatPanel'
import { seatText } from './texts'
import { useSeatStatus } from './useSeatStatus'

/** Reminds the first operator to give a second account of his a seat, until there is one. */
export function RecoveryOwnerPanel() {
  const { lang } = useLanguage()
  const { status, renew } = useSeatStatus()
  if (!status?.is_primary || status.recovery_enrolled) return null

  async function enroll() {
    const { data, error } = await supabase.rpc('enroll_recovery_owner')
    if (error) return error
    showToast(seatText(lang, data.status), 'success')
    await renew()
    return null
  }

  return (
    <SeatPanel
      id="recovery"
      title={seatText(lang, 'rec_title')}
      text={seatText(lang, status.recovery_user_exists ? 'rec_body' : 'rec_missing')}
      label={seatText(lang, 'rec_btn')}
      disabled={!status.recovery_user_exists}
      onTake={enroll}
      className={`${cardCls} px-4 py-3`}
    />
  )
}
