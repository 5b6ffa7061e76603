import type { LucideIcon } from 'lucide-react'
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useLanguage } from '../../text/language'
import type { PopupMenuProps } from '../PopupMenu'
import { menuItemCls } from '../theme'
import { lazyScreen } from './lazyScreen'
import { isTight, tabsThatFit } from './tabsThatFit'

/** The sign-in page has room for its two tabs, and does without. */
const PopupMenu = lazyScreen<'PopupMenu', PopupMenuProps>(() => import('../PopupMenu'), 'PopupMenu', null)

interface TabBarProps {
  label: string
  /** A badge shows when it is above 0, a dot where something is `marked`. The menu shows those of the tabs in it. */
  tabs: { key: string; label: string; icon?: LucideIcon; badge?: number; marked?: boolean }[]
  selected: string
  onSelect: (key: string) => void
  /** Each tab's test id is this and its key. */
  testId: string
  /** "line" underlines the selected tab, "block" lifts it: for a bar above another one. */
  look?: 'line' | 'block'
  /** The tabs share the whole bar. */
  spread?: boolean
  /** Gets a place behind the tabs, as long as these leave room for some words there. */
  onRoom?: (place: HTMLElement | null) => void
}

/** Two short lines of them. */
const WORDS_WIDTH = 250

const GAP = 4

const DOT = ' ●'

const LOOKS = {
  block: {
    bar: 'rounded-xl bg-slate-200/60 p-0.5',
    tab: 'rounded-lg px-3 py-1 leading-6',
    selected: 'bg-white text-brand shadow-xs',
    other: 'text-slate-700 hover:bg-white/60',
  },
  line: {
    bar: 'border-b border-slate-200',
    tab: 'border-b-2 px-3 py-1.5',
    selected: 'border-brand text-brand',
    other: 'border-transparent text-slate-600 hover:border-slate-300 hover:text-slate-900',
  },
}

/** How wide each tab is, and what the bar has for them, as long as they are called the same. */
interface Room {
  names: string
  widths: number[]
  bar: number
}

/** A row of tabs; those without room stand in a menu. Arrow keys move between them, Enter opens one. */
export function TabBar({
  label,
  tabs,
  selected,
  onSelect,
  testId,
  look = 'line',
  spread = false,
  onRoom,
}: TabBarProps) {
  const { t } = useLanguage()
  const frame = useRef<HTMLDivElement>(null)
  const { bar: barCls, tab: tabCls, selected: selectedCls, other } = LOOKS[look]
  const [room, setRoom] = useState<Room>()

  const names = tabs.map(({ label: name, badge, marked }) => `${name} ${badge} ${marked}`).join('\n')
  const measured = room?.names === names
  // Until they are measured all stand in the bar.
  const places = measured
    ? tabsThatFit(
        room.widths,
        room.bar,
        tabs.findIndex(({ key }) => key === selected),
        tabs.some(({ key, badge = 0, marked }) => (badge > 0 || marked) && key !== selected),
      )
    : tabs.keys()
  const shown = [...places].map(at => tabs[at])
  const others = tabs.filter(tab => !shown.includes(tab))
  // Alone it takes two lines, and the menu beside it does without its name.
  const tight =
    measured && shown.length === 1 && others.length > 0 && isTight(room.widths[tabs.indexOf(shown[0])], room.bar)
  const hasRoom =
    measured && others.length === 0 && room.bar - room.widths.reduce((sum, one) => sum + one, 0) >= WORDS_WIDTH
  const entry = shown.some(({ key }) => key === selected) ? selected : shown[0]?.key

  useLayoutEffect(() => {
    if (measured || !frame.current?.clientWidth) return
    const buttons = [...frame.current.querySelectorAll<HTMLElement>('[role="tab"]')]
    setRoom({ names, widths: buttons.map(({ offsetWidth }) => offsetWidth + GAP), bar: frame.current.clientWidth })
  })

  useEffect(() => {
    const around = frame.current
    if (!around || !window.ResizeObserver) return
    const observer = new ResizeObserver(() => setRoom(known => known && { ...known, bar: around.clientWidth }))
    observer.observe(around)
    // Letters are wider or narrower once their font is there.
    const measureAgain = () => setRoom(undefined)
    document.fonts?.addEventListener('loadingdone', measureAgain)
    return () => {
      observer.disconnect()
      document.fonts?.removeEventListener('loadingdone', measureAgain)
    }
  }, [])

  const move = (event: KeyboardEvent<HTMLDivElement>) => {
    const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')]
    const at = buttons.findIndex(button => button.matches(':focus'))
    const forward = getComputedStyle(event.currentTarget).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight'
    const next = { ArrowLeft: at - 1, ArrowRight: at - 1, [forward]: at + 1, Home: 0, End: -1 }[event.key]
    if (next === undefined) return
    event.preventDefault()
    buttons.at(next % buttons.length)?.focus()
  }

  const badgeOf = (count = 0) =>
    count > 0 && (
      <span className="min-w-5 rounded-full bg-brand-soft px-1.5 text-center text-xs leading-5 text-brand-dark">
        {count}
      </span>
    )

  const waiting = badgeOf(others.reduce((sum, { badge = 0 }) => sum + badge, 0))

  return (
    <div ref={frame} className={`flex min-w-0 ${barCls}`}>
      <div
        role="tablist"
        aria-label={label}
        onKeyDown={move}
        // They are measured as wide as their names.
        className={`flex min-w-0 gap-1 overflow-x-auto ${spread && measured ? 'grow *:grow *:justify-center' : ''}`}
      >
        {shown.map(({ key, label: text, icon: Icon, badge, marked }) => (
          <button
            key={key}
            type="button"
            role="tab"
            data-testid={`${testId}-${key}`}
            aria-selected={key === selected}
            tabIndex={key === entry ? 0 : -1}
            onClick={() => onSelect(key)}
            className={`inline-flex ${shown.length > 1 ? 'shrink-0' : 'min-w-0'} cursor-pointer items-center gap-2 whitespace-nowrap text-sm font-medium transition-colors focus-visible:-outline-offset-2 ${tabCls} ${key === selected ? selectedCls : other}`}
          >
            {Icon && <Icon aria-hidden className="size-4 shrink-0" />}
            <span className={tight ? 'line-clamp-2 whitespace-normal text-start text-xs leading-4' : 'truncate'}>
              {text}
              {marked && DOT}
            </span>
            {badgeOf(badge)}
          </button>
        ))}
      </div>
      {others.length > 0 && (
        <PopupMenu
          testId={`${testId}-others`}
          label={t('ss_more')}
          face={
            tight ? (
              waiting || undefined
            ) : (
              <>
                {t('ss_more')}
                {others.some(({ marked }) => marked) && DOT}
                {waiting}
              </>
            )
          }
          look={`inline-flex shrink-0 cursor-pointer items-center gap-1.5 whitespace-nowrap text-sm font-medium focus-visible:-outline-offset-2 ${tabCls} ${other}`}
        >
          {others.map(({ key, label: text, badge, marked }) => (
            <button
              key={key}
              type="button"
              data-testid={`${testId}-${key}`}
              onClick={() => onSelect(key)}
              className={`${menuItemCls} flex! items-center justify-between gap-3`}
            >
              <span>
                {text}
                {marked && DOT}
              </span>
              {badgeOf(badge)}
            </button>
          ))}
        </PopupMenu>
      )}
      {hasRoom && onRoom && <div ref={onRoom} className="min-w-0 grow basis-0 self-center ps-2" />}
    </div>
  )
}
