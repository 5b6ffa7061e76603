import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { onNavHint, peekNavHint, type ScreenHint, takeNavHint } from './navHints'

/** Hands a screen the hint that waits for its view, then each new one while the screen is open. */
export function useNavHint(view: string, take: (hint: ScreenHint) => void): void {
  const takeLatest = useEffectEvent(take)
  useEffect(() => {
    const waiting = takeNavHint(view)
    if (waiting) takeLatest(waiting)
    return onNavHint(view, hint => takeLatest(hint))
  }, [view])
}

/**
 * The open tab of a module, and the record that it was opened for. Another screen can open the module at any tab, or
 * at one of those that are allowed.
 */
export function useNavHintTab<Tab extends string>(view: string, defaultTab: Tab, allowed?: readonly Tab[]) {
  const isTab = (tab: string | undefined): tab is Tab => Boolean(tab) && (!allowed || allowed.some(one => one === tab))

  const [open, setOpen] = useState(() => {
    const hint = peekNavHint(view)
    return isTab(hint?.tab) ? { tab: hint.tab, focus: hint.openId ?? '' } : { tab: defaultTab, focus: '' }
  })
  useNavHint(view, ({ tab, openId = '' }) => {
    if (isTab(tab)) setOpen({ tab, focus: openId })
  })
  const setTab = useCallback((tab: Tab, focus = '') => setOpen({ tab, focus }), [])
  return [open.tab, setTab, open.focus] as const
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
