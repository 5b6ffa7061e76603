/*
 * Draws campaigns, content and tasks as a month grid, a week grid or a list of what is still to
 * come. The mode and the anchor day decide which days stand on the page, and the first and last of
 * them are the period asked of the backend. The rows that return become items, and kinds that are
 * switched off drop out before either view gets them. The newest rows stay in state, so turning a
 * page shows the new days at once with the earlier rows until the answer arrives. Days are
 * compared as text, which works because they are ISO dates.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { useTablesExist } from '../../foundation/backend/useOptionalTenantTable'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { Segments } from '../../foundation/kit/Segments'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls, compactBtnCls, iconBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useMedia } from '../../foundation/kit/useMedia'
import { monthLabel, todayISO, WEEKDAY_NAMES } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import type { CalendarRows } from '../jsonColumns'
import { MarketingNotice } from '../MarketingNotice'
import {
  type CalendarItem,
  type CalendarKind,
  type CalendarMode,
  calendarDays,
  calendarItems,
  calendarStep,
  itemsOnDay,
} from './calendarDays'
import { calendarText } from './texts'

const KINDS: CalendarKind[] = ['campaign', 'content', 'task']
const MODES = ['month', 'week', 'list'] as const

/**
 * The Record type makes a kind without a tone fail to compile. The filter buttons, the chips and
 * the list badges share these classes, so a kind keeps its colour in both views.
 */
const CALENDAR_KIND_TONES: Record<CalendarKind, string> = {
  campaign: 'bg-brand-soft text-brand-dark',
  content: 'bg-emerald-50 text-emerald-800',
  task: 'bg-amber-100 text-amber-900',
}

/** Campaigns, content and tasks on their days. */
export function MarketingCalendar({ openTab }: Pick<HubScreenProps, 'openTab'>) {
  const { lang } = useLanguage()
  const today = todayISO()
  const [chosen, setMode] = useState<(typeof MODES)[number]>()
  // A phone has no room for seven days side by side.
  const phone = useMedia('(width < 48rem)', false)
  // Until somebody picks a mode, chosen is undefined and the mode follows the width of the screen.
  // After a pick, resizing no longer changes it.
  const mode = chosen ?? (phone ? 'list' : 'month')
  // The anchor is some day within the shown page, not its first day. It survives a change of mode,
  // so going from month to week opens the week that contains it.
  const [anchor, setAnchor] = useState(today)
  // Holds the kinds that are switched off, so the empty start shows all of them.
  const [hidden, setHidden] = useState<CalendarKind[]>([])
  const exists = useTablesExist(['marketing_campaigns', 'marketing_plans'])

  // With the anchor 2024-05-15 in month mode, the first of May is a Wednesday, so the page starts
  // three days earlier on 2024-04-28 and its 42 days end on 2024-06-08. The list has no page,
  // hence no days.
  const days = useMemo(() => (mode === 'list' ? [] : calendarDays(anchor, mode)), [anchor, mode])
  // Without days the period starts today and its end is null, which leaves the list open towards
  // the future.
  const period = { p_from: days[0] ?? today, p_to: days.at(-1) ?? null }
  const { figures, failed, retry } = useFigures('marketing_calendar', exists ? period : null)
  // While another month is on its way, its days stand there already.
  const [latest, setLatest] = useState<CalendarRows>()
  // Setting state while rendering makes React render again at once, before the old rows reach the
  // screen. The comparison ends the loop: on the next pass latest is the same object as figures.
  if (figures && figures !== latest) setLatest(figures)
  const rows = figures ?? latest
  // Hiding a kind filters rows that are already here and leaves the period alone.
  const items = useMemo(
    () => (rows ? calendarItems(rows).filter(({ kind }) => !hidden.includes(kind)) : []),
    [rows, hidden],
  )

  // Compared with false on purpose: while it is still undecided whether the tables exist, the code
  // falls through to the loading screen instead of showing the notice.
  if (exists === false) return <MarketingNotice testId="cal-notenabled" />
  // Tests figures and not rows, so a page that could not be read offers a retry even when rows of
  // an earlier page are held. Otherwise those would pass for the content of the new page.
  if (failed && !figures) return <NotLoaded id="cal" onRetry={retry} />
  if (!rows) return <ScreenLoading />

  // Content and tasks get undefined, which makes the views draw plain text instead of a button.
  const open = ({ kind, id }: CalendarItem) => (kind === 'campaign' ? () => openTab('campaigns', id) : undefined)
  return (
    <div data-testid="mk-calendar" className="grid grid-cols-1 gap-3">
      <PageHeading title={calendarText(lang, 'title')} />
      <div className="flex flex-wrap items-center gap-2">
        <Segments
          testId="cal-mode"
          options={MODES.map(key => ({ key, label: calendarText(lang, key) }))}
          selected={mode}
          onSelect={setMode}
        />
        {KINDS.map(kind => (
          <button
            key={kind}
            type="button"
            data-testid={`cal-show-${kind}`}
            aria-pressed={!hidden.includes(kind)}
            onClick={() => setHidden(hidden.includes(kind) ? hidden.filter(one => one !== kind) : [...hidden, kind])}
            className={`cursor-pointer rounded-full px-3 py-1 text-xs pointer-coarse:min-h-9 ${CALENDAR_KIND_TONES[kind]} aria-[pressed=false]:bg-slate-100 aria-[pressed=false]:text-slate-500 aria-[pressed=false]:line-through`}
          >
            {calendarText(lang, kind)}
          </button>
        ))}
        {mode !== 'list' && <Pages mode={mode} anchor={anchor} today={today} days={days} onAnchor={setAnchor} />}
      </div>
      {mode === 'list' ? (
        <UpcomingList items={items.filter(({ to }) => to >= today)} open={open} />
      ) : (
        <DayGrid mode={mode} days={days} anchor={anchor} today={today} items={items} open={open} />
      )}
    </div>
  )
}

interface PagesProps {
  mode: CalendarMode
  anchor: string
  today: string
  /**
   * The title needs these in week mode alone; in month mode it comes from the anchor, because the
   * first day of the grid often belongs to the month before.
   */
  days: string[]
  onAnchor: (day: string) => void
}

function Pages({ mode, anchor, today, days, onAnchor }: PagesProps) {
  const { lang } = useLanguage()
  // A plain function that returns a button, not a component. From 2024-05-15 one step forward
  // leads to 2024-05-22 in week mode and to 2024-06-01 in month mode. The arrows are mirrored in
  // right-to-left text so that they still point the way the pages turn.
  const step = (key: 'prev' | 'next', steps: number, Icon: typeof ChevronLeft) => (
    <button
      type="button"
      data-testid={`cal-${key}`}
      aria-label={calendarText(lang, key)}
      onClick={() => onAnchor(calendarStep(anchor, mode, steps))}
      className={iconBtnCls}
    >
      <Icon aria-hidden className="size-4 rtl:-scale-x-100" />
    </button>
  )
  return (
    <span className="ms-auto flex items-center gap-1">
      {step('prev', -1, ChevronLeft)}
      <span
        data-testid="cal-title"
        className="min-w-36 whitespace-nowrap text-center font-semibold text-slate-900 max-sm:text-sm"
      >
        {mode === 'week' ? (
          <bdi dir="ltr">
            {days[0]} → {days.at(-1)}
          </bdi>
        ) : (
          monthLabel(anchor.slice(0, 7), lang)
        )}
      </span>
      {step('next', 1, ChevronRight)}
      <button
        type="button"
        data-testid="cal-today"
        onClick={() => onAnchor(today)}
        className={`${secondaryBtnCls} ${compactBtnCls}`}
      >
        {calendarText(lang, 'today')}
      </button>
    </span>
  )
}

interface ItemsProps {
  items: CalendarItem[]
  /** What a click on an item does, if anything. */
  open: (item: CalendarItem) => (() => void) | undefined
}

interface DayGridProps extends ItemsProps, Omit<PagesProps, 'onAnchor'> {}

/**
 * The days flow into seven columns without being placed one by one, so the headings fit only while
 * the days and the weekday names start on the same weekday.
 */
function DayGrid({ mode, days, anchor, today, items, open }: DayGridProps) {
  const { lang } = useLanguage()
  // The number of chips a day shows before the rest is summed up. In month mode a day with five
  // items shows three chips and "+2".
  const room = mode === 'week' ? 12 : 3
  return (
    <div className={`${cardCls} overflow-hidden`}>
      <div className="grid grid-cols-7">
        {WEEKDAY_NAMES[lang].map(name => (
          <span key={name} className="border-slate-200 border-b px-2 py-1.5 text-slate-600 text-xs max-sm:px-0.5">
            {name}
          </span>
        ))}
        {days.map(day => {
          // An item is found on each day from its first to its last, so a campaign of five days
          // yields five chips.
          const here = itemsOnDay(items, day)
          // The six weeks of a month page reach into its neighbours, whose days are greyed. A week
          // that crosses into another month is not.
          const isOutside = mode === 'month' && day.slice(0, 7) !== anchor.slice(0, 7)
          return (
            <div
              key={day}
              data-testid={`cal-day-${day}`}
              className={`grid min-h-24 content-start gap-1 border-slate-100 border-e border-b p-1 ${isOutside ? 'bg-slate-50' : ''} ${day === today ? 'outline-2 outline-brand -outline-offset-2' : ''}`}
            >
              <span className={`px-1 text-xs ${isOutside ? 'text-slate-500' : 'font-medium text-slate-800'}`}>
                {Number(day.slice(8))}
              </span>
              {here.slice(0, room).map(item => (
                <Chip key={`${item.kind} ${item.id}`} item={item} day={day} onClick={open(item)} />
              ))}
              {here.length > room && <bdi className="px-1 text-slate-500 text-xs">+{here.length - room}</bdi>}
            </div>
          )
        })}
      </div>
    </div>
  )
}

/** Between its first and its last day a campaign steps back: nothing else lasts longer than one. */
function Chip({ item, day, onClick }: { item: CalendarItem; day: string; onClick?: () => void }) {
  const { kind, id, title, from, to } = item
  // A campaign from 2024-05-01 to 2024-05-05 has its full colour on the 1st and the 5th and the
  // pale one from the 2nd to the 4th. With equal first and last days the pale case cannot occur.
  const look = `block w-full truncate rounded px-1.5 py-0.5 text-start text-xs ${day > from && day < to ? 'bg-brand-tint text-brand-dark' : CALENDAR_KIND_TONES[kind]}`
  // The title attribute keeps the whole text within reach when the chip cuts it off. In the button
  // below, className has to follow the spread, or its hover classes would be lost.
  const name = { 'data-testid': `cal-${kind}-${id}`, title, className: look, dir: 'auto' }
  return onClick ? (
    <button
      type="button"
      {...name}
      onClick={onClick}
      className={`${look} cursor-pointer hover:brightness-95 pointer-coarse:py-2`}
    >
      {title}
    </button>
  ) : (
    <span {...name}>{title}</span>
  )
}

/**
 * Items that ended before today are already gone when they get here, whereas a campaign that began
 * earlier and still runs stays, under its past start date. The order is the one calendarItems
 * made.
 */
function UpcomingList({ items, open }: ItemsProps) {
  const { lang } = useLanguage()
  if (items.length === 0) return <EmptyNote text={calendarText(lang, 'none')} />
  return (
    <ul data-testid="cal-list" className={`${cardCls} divide-y divide-slate-100 text-sm`}>
      {items.map(item => {
        const { kind, id, title, from, to } = item
        const onClick = open(item)
        return (
          <li
            key={`${kind} ${id}`}
            data-testid={`cal-row-${kind}-${id}`}
            className="flex flex-wrap items-center gap-x-3 px-3 py-2"
          >
            <bdi dir="ltr" className="min-w-44 shrink-0 whitespace-nowrap text-slate-600">
              {from}
              {to !== from && ` → ${to}`}
            </bdi>
            <span className={`rounded-full px-2 py-0.5 text-xs ${CALENDAR_KIND_TONES[kind]}`}>
              {calendarText(lang, kind)}
            </span>
            {onClick ? (
              <button
                type="button"
                onClick={onClick}
                className="cursor-pointer text-brand hover:underline pointer-coarse:py-2"
              >
                {title}
              </button>
            ) : (
              <bdi>{title}</bdi>
            )}
          </li>
        )
      })}
    </ul>
  )
}
