import { useEffect, useEffectEvent, useState } from 'react'
import { onNavHint, peekNavHint, type ScreenHint, takeNavHint } from './navHints'

/** Hands a screen the hint that waits for its view, then each new one while the screen is open. */
function useNavHint(view: string, take: (hint: ScreenHint) => void): void {
  const takeLatest = useEffectEvent(take)
  useEffect(() => {
    const waiting = takeNavHint(view)
    if (waiting) takeLatest(waiting)
    return onNavHint(view, hint => takeLatest(hint))
  }, [view])
}

/** The open tab of a module. Another screen can open the module at any tab, or at one of those that are allowed. */
export function useNavHintTab<Tab extends string>(view: string, defaultTab: Tab, allowed?: readonly Tab[]) {
  const isTab = (tab: string | undefined): tab is Tab => Boolean(tab) && (!allowed || allowed.some(one => one === tab))

  const [tab, setTab] = useState(() => {
    const hinted = peekNavHint(view)?.tab
    return isTab(hinted) ? hinted : defaultTab
  })
  useNavHint(view, hint => {
    if (isTab(hint.tab)) setTab(hint.tab)
  })
  return [tab, setTab] as const
}

/** On a page that is one long scroll, a hint names the `data-sec` of the section to bring into view. */
export function useScrollToHintSection(view: string): void {
  useNavHint(view, ({ tab }) => {
    if (!tab) return
    // The sections above need a moment to take their height.
    setTimeout(() => {
      const sections = [...document.querySelectorAll<HTMLElement>('[data-sec]')]
      sections.find(({ dataset }) => dataset.sec === tab)?.scrollIntoView({ behavior: 'smooth', block: 'start' })
    }, 80)
  })
}
