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

/** The open tab of a module. Another screen can open the module at one of the allowed tabs. */
export function useNavHintTab<Tab extends string>(
  view: string,
  defaultTab: Tab,
  allowed: readonly Tab[],
): [Tab, (tab: Tab) => void]
export function useNavHintTab(view: string, defaultTab: string): [string, (tab: string) => void]
export function useNavHintTab(view: string, defaultTab: string, allowed?: readonly string[]) {
  const accepted = (hint: ScreenHint | null): string | undefined =>
    hint?.tab && (!allowed || allowed.includes(hint.tab)) ? hint.tab : undefined

  const [tab, setTab] = useState(() => accepted(peekNavHint(view)) ?? defaultTab)
  useNavHint(view, hint => setTab(current => accepted(hint) ?? current))
  return [tab, setTab]
}

/** On a page that is one long scroll, a hint names the `data-sec` of the section to bring into view. */
export function useScrollToHintSection(view: string): void {
  useNavHint(view, ({ tab }) => {
    if (!tab) return
    // The sections above need a moment to take their height.
    setTimeout(() => {
      document.querySelector(`[data-sec="${CSS.escape(tab)}"]`)?.scrollIntoView({ behavior: 'smooth', block: 'start' })
    }, 80)
  })
}
