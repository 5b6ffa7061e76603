import { useCallback, useMemo, useRef, useState } from 'react'
import { mayShow, type ViewKey } from '../../foundation/access/views'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { focusHeading } from '../../foundation/kit/focusHeading'
import { showToast } from '../../foundation/kit/notices/toasts'
import { type ScreenHint, setNavHint } from '../../foundation/kit/screens/navHints'
import { storedLang } from '../../foundation/text/language'
import type { Navigation, OpenFormRequest } from '../../foundation/workspace'
import { linkedCode } from '../../requests/approvalCode'
import { navigationText } from '../navigation/texts'

/** The one current view, and the ways to change it. Each asks about unsaved input before anything is left. */
export function useNavigation(allowedViews: readonly string[]): Navigation {
  const [view, setView] = useState<ViewKey>(() => (linkedCode() ? 'requests' : 'hub'))
  const [openFormRequest, setOpenFormRequest] = useState<OpenFormRequest | null>(null)

  // The operations stay the same functions while the view and the rights change.
  const latest = useRef({ view, allowedViews })
  latest.current = { view, allowedViews }

  const switchView = useCallback((next: ViewKey) => {
    if (next !== latest.current.view && confirmDiscard()) setView(next)
  }, [])

  const goTo = useCallback((next: ViewKey, { openForm = false } = {}) => {
    const { view: current, allowedViews: allowed } = latest.current
    if (!allowed.includes(next)) return
    if (next !== current && !confirmDiscard()) return
    setView(next)
    if (openForm) setOpenFormRequest({ view: next, ts: Date.now() })
  }, [])

  const goTab = useCallback((next: ViewKey, hint: ScreenHint = {}) => {
    if (!mayShow(next, latest.current.allowedViews)) return showToast(navigationText(storedLang(), 'locked'))
    // Asked first, so that a refused change leaves no hint behind; also when only the tab of this view changes.
    if (!confirmDiscard()) return
    setNavHint(next, hint)
    setView(next)
    // Also for another tab of the same view.
    focusHeading()
    setOpenFormRequest(hint.openForm ? { view: next, tab: hint.tab, ts: Date.now() } : null)
  }, [])

  const formOpened = useCallback(() => setOpenFormRequest(null), [])

  return useMemo(
    () => ({ view, openFormRequest, formOpened, switchView, goTo, goTab, forceView: setView }),
    [view, openFormRequest, formOpened, switchView, goTo, goTab],
  )
}
