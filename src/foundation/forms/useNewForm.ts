import { createContext, useContext, useEffect, useEffectEvent } from 'react'
import { WorkspaceContext } from '../workspace'

/** The tab of a hub that a screen stands in. */
export const HubTabContext = createContext('')

let lastOpened = 0

/** Opens the form of a new record when another screen asked for it. False as long as this user can't write one. */
export function useNewForm(open: (() => void) | false): void {
  const navigation = useContext(WorkspaceContext)?.navigation
  const hubTab = useContext(HubTabContext)
  const { view, tab, ts = 0 } = navigation?.openFormRequest ?? {}
  const asked = view === navigation?.view && (!tab || !hubTab || tab === hubTab) ? ts : 0

  const take = useEffectEvent(() => {
    // Of several lists on a page the first one is meant.
    if (!open || lastOpened === asked) return
    lastOpened = asked
    navigation?.formOpened()
    open()
  })
  const isReady = open !== false
  useEffect(() => {
    if (asked && isReady) take()
  }, [asked, isReady])
}
