import { ArrowLeft, ArrowRight, History, Lock, type LucideIcon, Star, X, Zap } from 'lucide-react'
import { type KeyboardEvent, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { iconBtnCls, inputCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import {
  actionsOf,
  dedupeQuickActions,
  defaultQuickFavourites,
  type LauncherNavigation,
  QUICK_ACCESS_KEYS,
  quickActionLocked,
  readIdList,
  runQuickAction,
  searchQuickActions,
  visibleDepartments,
  withFavouriteToggled,
  withRecent,
  writeIdList,
} from './quickAccess'
import { QUICK_ACTION_CATALOGUE, type QuickAction, type QuickDepartment } from './quickActions'
import { quickAccessText } from './texts'

const SHEET_WIDTH = 767
const CARD_ACTIONS = 4

function deviceStorage(): Storage | null {
  try {
    return window.localStorage
  } catch {
    return null
  }
}

interface Place {
  width: number
  left: number
  top: number
  maxHeight: number
}

/** Under its launcher, within the window; null for the sheet of narrow screens. */
function placeUnder(launcher: DOMRect | undefined, rtl: boolean): Place | null {
  if (window.innerWidth <= SHEET_WIDTH || !launcher) return null
  const width = Math.min(720, window.innerWidth - 16)
  const wished = rtl ? launcher.left + launcher.width / 2 - width / 2 : launcher.left
  const top = launcher.bottom + 8
  return {
    width,
    left: Math.max(8, Math.min(wished, window.innerWidth - width - 8)),
    top,
    maxHeight: Math.max(300, window.innerHeight - top - 12),
  }
}

const ofDepartment = ({ id }: QuickDepartment) => QUICK_ACTION_CATALOGUE.filter(({ dept }) => dept === id)

interface QuickAccessPanelProps {
  id: string
  launcher: RefObject<HTMLButtonElement | null>
  allowedViews: readonly string[]
  nav: LauncherNavigation
  query: string
  setQuery: (query: string) => void
  department: string | null
  setDepartment: (id: string | null) => void
  onClose: (returnFocus: boolean) => void
}

export function QuickAccessPanel(props: QuickAccessPanelProps) {
  const { id, launcher, allowedViews, nav, query, setQuery, department, setDepartment, onClose } = props
  const { lang, dir } = useLanguage()
  const panel = useRef<HTMLDivElement>(null)
  const searchBox = useRef<HTMLInputElement>(null)
  const [place, setPlace] = useState<Place | null>({ width: 720, left: 8, top: 64, maxHeight: 560 })
  const [stored, setStored] = useState(() => readIdList(deviceStorage(), QUICK_ACCESS_KEYS.favourites))
  const [recent, setRecent] = useState(() => readIdList(deviceStorage(), QUICK_ACCESS_KEYS.recent) ?? [])

  const favourites = stored ?? defaultQuickFavourites(allowedViews)
  const departments = visibleDepartments(allowedViews)
  const chosen = departments.find(entry => entry.id === department)

  const close = useEffectEvent(onClose)
  useLayoutEffect(() => {
    const follow = () => setPlace(placeUnder(launcher.current?.getBoundingClientRect(), dir === 'rtl'))
    follow()
    searchBox.current?.focus()
    window.addEventListener('resize', follow)
    return () => window.removeEventListener('resize', follow)
  }, [launcher, dir])
  const sheet = !place
  useEffect(() => {
    // The sheet's backdrop covers whatever else could be pressed.
    if (sheet) return
    function onPress(event: PointerEvent) {
      const target = event.target instanceof Node ? event.target : null
      if (!panel.current?.contains(target) && !launcher.current?.contains(target)) close(false)
    }
    document.addEventListener('pointerdown', onPress)
    return () => document.removeEventListener('pointerdown', onPress)
  }, [launcher, sheet])

  function run(action: QuickAction) {
    const latest = withRecent(recent, action.id)
    setRecent(latest)
    writeIdList(deviceStorage(), QUICK_ACCESS_KEYS.recent, latest)
    onClose(false)
    runQuickAction(action, nav)
  }

  function toggleFavourite(action: QuickAction) {
    const next = withFavouriteToggled(favourites, action.id)
    setStored(next)
    writeIdList(deviceStorage(), QUICK_ACCESS_KEYS.favourites, next)
  }

  // Enter runs the first one that the user may.
  const results = query.trim() ? searchQuickActions(departments.flatMap(ofDepartment), query) : []
  const first = results.find(action => !quickActionLocked(action, allowedViews))

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Enter' && event.target === searchBox.current && first) {
      event.preventDefault()
      run(first)
    }
    if (event.key === 'Escape') {
      event.preventDefault()
      event.stopPropagation()
      onClose(true)
    }
    if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return
    const items = [...(panel.current?.querySelectorAll<HTMLElement>('[data-qa-item]') ?? [])]
    if (items.length === 0) return
    event.preventDefault()
    const at = items.findIndex(item => item.matches(':focus'))
    const next = event.key === 'ArrowDown' ? at + 1 : at < 0 ? -1 : at - 1
    items.at(next % items.length)?.focus()
  }

  const row = (action: QuickAction, large: boolean) => (
    <ActionRow
      key={action.id}
      action={action}
      large={large}
      locked={quickActionLocked(action, allowedViews)}
      favourite={favourites.includes(action.id)}
      next={action === first}
      onRun={() => run(action)}
      onStar={() => toggleFavourite(action)}
    />
  )

  function searchResults() {
    return (
      <div data-testid="qa-results" className="grid gap-1 sm:grid-cols-2">
        {results.map(action => row(action, true))}
        {results.length === 0 && (
          <p role="status" data-testid="qa-empty" className="col-span-full py-8 text-center text-sm text-slate-600">
            {quickAccessText(lang, 'empty')}
          </p>
        )}
      </div>
    )
  }

  function departmentView(entry: QuickDepartment) {
    const Back = dir === 'rtl' ? ArrowRight : ArrowLeft
    return (
      <div data-testid={`qa-dept-${entry.id}`}>
        <button
          type="button"
          data-testid="qa-back"
          data-qa-item
          onClick={() => setDepartment(null)}
          className="inline-flex cursor-pointer items-center gap-1.5 rounded-lg px-2 py-1 text-sm text-brand hover:bg-brand-tint"
        >
          <Back aria-hidden className="size-4" />
          {quickAccessText(lang, 'back')}
        </button>
        <h3 className="flex items-center gap-2 px-2 pt-2 font-semibold text-slate-900">
          <entry.icon aria-hidden className="size-4.5 shrink-0 text-brand" />
          {entry[lang]}
        </h3>
        {(['new', 'daily'] as const).map(sec => {
          const actions = ofDepartment(entry).filter(action => action.sec === sec)
          if (actions.length === 0) return null
          return (
            <section key={sec} data-testid={`qa-sec-${sec}`} className="mt-3">
              <h4 className="px-2 pb-1 text-xs font-medium text-slate-600">
                {quickAccessText(lang, sec === 'new' ? 'fresh' : 'daily')}
              </h4>
              <div className="grid gap-1 sm:grid-cols-2">{actions.map(action => row(action, true))}</div>
            </section>
          )
        })}
      </div>
    )
  }

  function home() {
    const liked = dedupeQuickActions(actionsOf(favourites, allowedViews))
    const latest = actionsOf(recent, allowedViews)
    return (
      <div className="grid gap-5">
        {liked.length > 0 && (
          <Chips
            testId="qa-favs"
            icon={Star}
            title={quickAccessText(lang, 'favs')}
            chipId="qa-chip"
            actions={liked}
            onRun={run}
            starred
          />
        )}
        {latest.length > 0 && (
          <Chips
            testId="qa-recent"
            icon={History}
            title={quickAccessText(lang, 'recent')}
            chipId="qa-rec"
            actions={latest}
            onRun={run}
          />
        )}
        {departments.length === 0 ? (
          <p data-testid="qa-none" className="py-8 text-center text-sm text-slate-600">
            {quickAccessText(lang, 'none')}
          </p>
        ) : (
          <div data-testid="qa-depts" className="grid gap-3 sm:grid-cols-2">
            {departments.map(entry => {
              const actions = ofDepartment(entry)
              const locked = (action: QuickAction) => quickActionLocked(action, allowedViews)
              const first = [...actions.filter(action => !locked(action)), ...actions.filter(locked)]
              return (
                <section
                  key={entry.id}
                  data-testid={`qa-card-${entry.id}`}
                  className="rounded-xl border border-slate-200 p-2"
                >
                  <h3 className="flex items-center gap-2 px-2 pb-1 text-sm font-semibold text-slate-900">
                    <entry.icon aria-hidden className="size-4 shrink-0 text-brand" />
                    <span className="grow truncate">{entry[lang]}</span>
                    <button
                      type="button"
                      data-testid={`qa-all-${entry.id}`}
                      data-qa-item
                      onClick={() => setDepartment(entry.id)}
                      className="shrink-0 cursor-pointer rounded px-1.5 py-0.5 text-xs font-medium text-brand pointer-coarse:py-2 hover:bg-brand-tint"
                    >
                      {quickAccessText(lang, 'all')}
                    </button>
                  </h3>
                  {first.slice(0, CARD_ACTIONS).map(action => row(action, false))}
                </section>
              )
            })}
          </div>
        )}
      </div>
    )
  }

  return createPortal(
    <>
      {sheet && <div aria-hidden className="fixed inset-0 z-40 bg-slate-900/40" onClick={() => onClose(true)} />}
      <div
        ref={panel}
        id={id}
        role="dialog"
        aria-label={quickAccessText(lang, 'title')}
        // A press beside the buttons leaves the focus here, so that Escape still closes the panel.
        tabIndex={-1}
        dir={dir}
        data-testid="quick-access-panel"
        onKeyDown={onKeyDown}
        style={place ?? undefined}
        className={`fixed z-50 flex flex-col overflow-hidden border border-slate-200 bg-white shadow-2xl outline-hidden ${
          place ? 'rounded-2xl' : 'inset-x-0 bottom-0 max-h-[88dvh] rounded-t-2xl pb-[env(safe-area-inset-bottom)]'
        }`}
      >
        <div className="flex items-center gap-2 px-4 pt-3 pb-2">
          <Zap aria-hidden className="size-4 fill-brand text-brand" />
          <h2 className="flex-1 font-semibold text-slate-900">{quickAccessText(lang, 'title')}</h2>
          <button
            type="button"
            data-testid="quick-access-close"
            aria-label={quickAccessText(lang, 'close')}
            onClick={() => onClose(true)}
            className={iconBtnCls}
          >
            <X aria-hidden className="size-4" />
          </button>
        </div>
        <div className="px-4 pb-3">
          <input
            ref={searchBox}
            type="search"
            data-testid="quick-access-search"
            aria-label={quickAccessText(lang, 'search')}
            placeholder={quickAccessText(lang, 'search')}
            autoComplete="off"
            spellCheck={false}
            value={query}
            onChange={event => setQuery(event.target.value)}
            className={inputCls}
          />
        </div>
        <div className="min-h-0 flex-1 overflow-y-auto border-t border-slate-100 p-4">
          {query.trim() ? searchResults() : chosen ? departmentView(chosen) : home()}
        </div>
        <p className="border-t border-slate-100 px-4 py-2 text-center text-xs text-slate-600">
          {quickAccessText(lang, 'foot')}
        </p>
      </div>
    </>,
    document.body,
  )
}

interface ChipsProps {
  testId: string
  chipId: string
  icon: LucideIcon
  title: string
  actions: QuickAction[]
  onRun: (action: QuickAction) => void
  starred?: boolean
}

function Chips({ icon: Icon, testId, chipId, title, actions, onRun, starred = false }: ChipsProps) {
  const { lang } = useLanguage()
  return (
    <section data-testid={testId}>
      <h3 className="flex items-center gap-2 pb-2 text-sm font-medium text-slate-700">
        <Icon aria-hidden className="size-4 text-slate-500" />
        {title}
      </h3>
      <div className="flex flex-wrap gap-2">
        {actions.map(action => (
          <button
            key={action.id}
            type="button"
            data-testid={`${chipId}-${action.id}`}
            data-qa-item
            title={lang === 'en' ? action.den : action.dar}
            onClick={() => onRun(action)}
            className="inline-flex cursor-pointer items-center gap-1.5 rounded-full border border-slate-200 px-3 py-1.5 text-sm text-slate-700 pointer-coarse:py-2 transition-colors hover:border-brand hover:bg-brand-tint hover:text-brand-dark"
          >
            {starred && <Star aria-hidden className="size-3.5 fill-amber-400 text-amber-500" />}
            {action[lang]}
          </button>
        ))}
      </div>
    </section>
  )
}

interface ActionRowProps {
  action: QuickAction
  large: boolean
  locked: boolean
  favourite: boolean
  /** What Enter runs. */
  next: boolean
  onRun: () => void
  onStar: () => void
}

function ActionRow({ action, large, locked, favourite, next, onRun, onStar }: ActionRowProps) {
  const { lang } = useLanguage()
  const hint = lang === 'en' ? action.den : action.dar
  return (
    <div
      data-testid={`qa-row-${action.id}`}
      className={`flex items-center rounded-lg ${next ? 'bg-brand-tint' : 'hover:bg-slate-100'}`}
    >
      <button
        type="button"
        data-testid={`qa-act-${action.id}`}
        data-qa-item
        aria-disabled={locked || undefined}
        title={locked ? quickAccessText(lang, 'locked') : hint}
        onClick={locked ? undefined : onRun}
        className={`flex min-w-0 flex-1 items-center gap-2 rounded-lg px-2 text-start text-sm pointer-coarse:py-2.5 ${large ? 'py-2' : 'py-1.5'} ${locked ? 'cursor-not-allowed text-slate-500' : 'cursor-pointer text-slate-800'}`}
      >
        <span className="min-w-0 flex-1">
          <span className="block truncate">{action[lang]}</span>
          {large && <span className="block truncate text-xs text-slate-500">{hint}</span>}
        </span>
        {locked && <Lock aria-hidden className="size-3.5 shrink-0" />}
      </button>
      {!locked && (
        <button
          type="button"
          data-testid={`qa-star-${action.id}`}
          data-qa-item
          aria-label={fillTemplate(quickAccessText(lang, favourite ? 'del' : 'add'), { n: action[lang] })}
          aria-pressed={favourite}
          onClick={onStar}
          className="cursor-pointer rounded-lg p-2 text-slate-500 pointer-coarse:p-3 hover:text-amber-600"
        >
          <Star aria-hidden className={`size-4 ${favourite ? 'fill-amber-400 text-amber-500' : ''}`} />
        </button>
      )}
    </div>
  )
}
