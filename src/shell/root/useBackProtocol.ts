import { useEffect, useRef } from 'react'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'

const FIRST_TOUCH = ['pointerdown', 'keydown', 'touchstart'] as const

interface BackActions {
  atHome: boolean
  goHome: () => void
  /** Asks whether to leave the application. */
  confirmExit: () => boolean
  signOut: () => Promise<unknown>
}

/**
 * Modules have no addresses, so the browser's Back button is answered here: from a module it leads home,
 * and at home it asks before it signs out. A history entry of our own is what Back takes away.
 */
export function useBackProtocol(active: boolean, actions: BackActions): void {
  const latest = useRef(actions)
  latest.current = actions

  useEffect(() => {
    if (!active) return
    const guarded = () => window.history.state?.navoGuard === true
    const pushGuard = () => {
      if (!guarded()) window.history.pushState({ navoGuard: true }, '')
    }
    const stopArming = () => {
      for (const event of FIRST_TOUCH) window.removeEventListener(event, arm, true)
    }
    // Browsers skip entries that were pushed before the user touched the page.
    function arm() {
      stopArming()
      pushGuard()
    }

    function onBack(event: PopStateEvent) {
      if (!event.state?.navoBase) return
      const { atHome, goHome, confirmExit, signOut } = latest.current
      if (!confirmDiscard()) return pushGuard()
      if (!atHome) {
        goHome()
        return pushGuard()
      }
      if (!confirmExit()) return pushGuard()
      const leave = () => window.history.back()
      signOut().then(leave, leave)
    }

    if (!guarded()) window.history.replaceState({ ...window.history.state, navoBase: true }, '')
    for (const event of FIRST_TOUCH) window.addEventListener(event, arm, true)
    window.addEventListener('popstate', onBack)
    return () => {
      stopArming()
      window.removeEventListener('popstate', onBack)
    }
  }, [active])
}
