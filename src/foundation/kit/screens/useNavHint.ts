import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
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
 * The open tab of a module, the record that it was opened for, and how often one was asked for: whoever has moved on can come
 * back to the same. Another screen can open the module at any tab, or at one of those that are allowed.
 */
export function useNavHintTab<Tab extends string>(view: string, defaultTab: Tab, allowed?: readonly Tab[]) {
  const isTab = (tab: string | undefined): tab is Tab => Boolean(tab) && (!allowed || allowed.some(one => one === tab))

  const [first] = useState(() => peekNavHint(view))
  const [open, setOpen] = useState(() =>
    isTab(first?.tab)
      ? { tab: first.tab, focus: first.openId ?? '', turn: 0 }
      : { tab: defaultTab, focus: '', turn: 0 },
  )
  useNavHint(view, hint => {
    const { tab, openId = '' } = hint
    // What is shown in the tab may have followed the first one already, and moved on.
    if (hint !== first && isTab(tab)) setOpen(({ turn }) => ({ tab, focus: openId, turn: openId ? turn + 1 : turn }))
  })
  const setTab = useCallback((tab: Tab, focus = '') => setOpen(({ turn }) => ({ tab, focus, turn })), [])
  return [open.tab, setTab, open.focus, open.turn] as const
}

const SETTLING_MS = 10_000
const USER_MOVES = ['wheel', 'pointerdown', 'keydown'] as const

/** Where a section stands on its page, however far that is scrolled. */
function placeOf(section: HTMLElement): number {
  const parent = section.offsetParent
  return section.offsetTop + (parent instanceof HTMLElement ? placeOf(parent) : 0)
}

/** Brings a section into view, again whenever what loads above it pushes it away, until the user moves himself. */
function followSection(name: string): () => void {
  let place: number | undefined
  const timer = setInterval(() => {
    const sections = [...document.querySelectorAll<HTMLElement>('[data-sec]')]
    const section = sections.find(({ dataset }) => dataset.sec === name)
    if (!section || placeOf(section) === place) return
    place = placeOf(section)
    section.scrollIntoView({ behavior: 'smooth', block: 'start' })
  }, 80)
  const end = () => {
    clearInterval(timer)
    for (const move of USER_MOVES) removeEventListener(move, end, true)
  }
  for (const move of USER_MOVES) addEventListener(move, end, true)
  setTimeout(end, SETTLING_MS)
  return end
}

/** Brings the section into view that a tab was opened for. */
export function useShownSection(section: string): void {
  useEffect(() => (section ? followSection(section) : undefined), [section])
}

/** On a page that is one long scroll, a hint names the `data-sec` of the section to bring into view. */
export function useScrollToHintSection(view: string): void {
  const following = useRef<() => void>(undefined)
  useNavHint(view, ({ tab, openId }) => {
    following.current?.()
    const section = tab ?? openId
    if (section) following.current = followSection(section)
  })
  useEffect(() => () => following.current?.(), [])
}
