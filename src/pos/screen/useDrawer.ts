import { useState } from 'react'
import { showToast } from '../../foundation/kit/notices/toasts'
import { readLocalJson, writeLocalJson } from '../../foundation/remember'
import { useLanguage } from '../../foundation/text/language'
import { isDrawerLinked, linkDrawer, openCashDrawer } from '../devices/cashDrawer'
import { noteDeviceResult } from '../devices/posDevices'
import { screenText } from './texts'
import type { TillLog } from './useTillLog'

const AUTO_KEY = 'navo_pos_drawer_on'

/** Sends the pulse, and notes how that went. Whether the drawer opened, no printer tells. */
async function pulse(): Promise<'command_sent' | 'failed'> {
  const isSent = await openCashDrawer()
  noteDeviceResult('drawer', isSent ? 'command_sent' : 'error')
  return isSent ? 'command_sent' : 'failed'
}

/** The cash drawer of this browser. */
export function useDrawer({ logPosEvent }: TillLog) {
  const { lang } = useLanguage()
  const [isAuto, setAuto] = useState(() => readLocalJson<unknown>(AUTO_KEY, true) !== false)
  const [isLinked, setLinked] = useState(isDrawerLinked)
  const isOn = isLinked && isAuto

  function choose(on: boolean) {
    writeLocalJson(AUTO_KEY, on)
    setAuto(on)
  }

  return {
    isLinked,
    /** Whether it opens by itself for cash. */
    isOn,
    /** Links the drawer; from then on lets it open by itself or not. */
    async press() {
      if (isLinked) {
        choose(!isAuto)
        if (!isAuto) await openCashDrawer()
      } else if (await linkDrawer()) {
        setLinked(true)
        choose(true)
        showToast(screenText(lang, 'drawer_linked'), 'success')
      }
    },
    /** What was sold without the network has no number yet, and leaves no trace but the sale. */
    async openForCash(invoice_number: string | null) {
      if (!isOn) return
      if (invoice_number) logPosEvent({ kind: 'drawer_auto', invoice_number, outcome: await pulse() })
      else await openCashDrawer()
    },
    async openManually(reason: string) {
      if (!isLinked) noteDeviceResult('drawer')
      const outcome = isLinked ? await pulse() : 'unsupported'
      const isLogged = await logPosEvent({ kind: 'drawer_manual', reason, outcome })
      showToast(screenText(lang, outcome), outcome === 'command_sent' ? 'info' : 'error')
      if (!isLogged) showToast(screenText(lang, 'not_logged'))
    },
  }
}
export type Drawer = ReturnType<typeof useDrawer>
