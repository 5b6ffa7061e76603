import { TriangleAlert } from 'lucide-react'
import { memo, type PointerEvent, useMemo, useRef, useState } from 'react'
import type { Project, ProjectTask } from '../../foundation/backend/schema'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { ScrollArea } from '../../foundation/kit/screens/ScrollArea'
import { cardCls } from '../../foundation/kit/theme'
import { useGrowing } from '../../foundation/lists/pages/useGrowing'
import { diffDays } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { type DragMode, dayCount, type GanttBar, ganttLayout, ganttScale, pixelsToDays, shiftBar } from './ganttLayout'
import { taskText } from './texts'

interface GanttViewProps {
  project: Project
  /** Those that the filter leaves. */
  tasks: ProjectTask[]
  source: Pick<TableSource<'project_tasks'>, 'updateRow'>
  editable: boolean
  today: string
  onOpenTask: (id: string) => void
}

const rowCls = 'grid grid-cols-[var(--name)_minmax(0,1fr)_var(--period)]'
const MIN_WIDTH = 1.5

/** The tasks of a project over time, which goes to the right in both languages. */
export function GanttView({ project, tasks, source, editable, today, onOpenTask }: GanttViewProps) {
  const { lang } = useLanguage()
  const layout = useMemo(() => ganttLayout(project, tasks, today), [project, tasks, today])
  const { bars, from, to, todayPct, unscheduled, conflicts } = layout
  const scale = useMemo(() => ganttScale(from, to, lang), [from, to, lang])
  const early = useMemo(() => {
    const titles = new Map(bars.map(({ id, title }) => [id, title]))
    const names = new Map<string, string[]>()
    for (const { task, depends_on } of conflicts) {
      names.set(task, [...(names.get(task) ?? []), titles.get(depends_on) ?? ''])
    }
    return names
  }, [bars, conflicts])
  const [shown, end] = useGrowing(40)

  if (!from || !to) {
    return (
      <p data-testid="gantt-empty" className={`${cardCls} px-4 py-12 text-center text-slate-600`}>
        {taskText(lang, 'gantt_empty')}
      </p>
    )
  }
  const span = dayCount(from, to)
  // Not every month of a long project has room for its name, nor every tick for its day.
  const monthStep = Math.ceil(span / 230)
  const tickStep = Math.ceil(scale.ticks.length / 25)

  return (
    <div data-testid="gantt" className="grid grid-cols-1 gap-2">
      <ScrollArea dir="ltr" className={`${cardCls} max-h-[75dvh] [--name:15rem] [--period:7rem] max-sm:[--name:9rem]`}>
        <div className="relative min-w-190">
          <div
            data-testid="gantt-scale"
            className={`${rowCls} sticky top-0 z-3 items-end border-slate-200 border-b bg-slate-50 text-slate-600 text-xs`}
          >
            <span className="sticky left-0 z-1 bg-slate-50 px-3 py-1">{taskText(lang, 'task')}</span>
            <span className="relative h-10 overflow-hidden">
              {scale.months.map(({ label, left, width }, at) => (
                <span
                  key={left}
                  data-testid="gantt-month"
                  title={label}
                  className={`absolute top-0.5 h-4 border-slate-300 font-medium text-slate-800 ${at % monthStep === 0 ? 'border-l' : ''}`}
                  style={{ left: `${left}%`, width: `${width}%` }}
                >
                  {at % monthStep === 0 && (
                    // A name without room wraps out of sight.
                    <span
                      className="flex h-4 flex-wrap overflow-clip"
                      style={{ width: `${(((scale.months[at + monthStep]?.left ?? 100) - left) / width) * 100}%` }}
                    >
                      <span className="h-4 w-1" />
                      <bdi className="whitespace-nowrap">{label}</bdi>
                    </span>
                  )}
                </span>
              ))}
              {scale.ticks.map(({ date, left, label }, at) => (
                <span
                  key={date}
                  data-testid="gantt-tick"
                  title={date}
                  className="absolute bottom-0.5 ps-1"
                  // The last one has no room behind it.
                  style={left > 97 ? { right: 0 } : { left: `${left}%` }}
                >
                  {at % tickStep === 0 && label}
                </span>
              ))}
            </span>
            <span className="px-3 py-1">{taskText(lang, 'period')}</span>
          </div>
          <div aria-hidden className="pointer-events-none absolute inset-y-0 right-(--period) left-(--name)">
            {scale.ticks.map(({ date, left }) => (
              <span key={date} className="absolute inset-y-0 w-px bg-slate-100" style={{ left: `${left}%` }} />
            ))}
            {todayPct !== null && (
              <span
                data-testid="gantt-today"
                className="absolute inset-y-0 z-2 w-px bg-rose-600"
                style={{ left: `${todayPct}%` }}
              />
            )}
          </div>
          {bars.slice(0, shown).map(bar => (
            <BarRow
              key={bar.id}
              {...bar}
              from={from}
              span={span}
              editable={editable}
              early={early.get(bar.id)?.join(lang === 'ar' ? '، ' : ', ')}
              onOpen={onOpenTask}
              onMove={source.updateRow}
            />
          ))}
          {bars.length > shown && <div ref={end} className="h-24" />}
        </div>
      </ScrollArea>
      <p className="px-1 text-slate-600 text-sm">
        {taskText(lang, 'gantt_legend')}
        {/* A finger scrolls. */}
        {editable && <span className="pointer-coarse:hidden"> · {taskText(lang, 'gantt_drag')}</span>}
        {unscheduled > 0 && ` · ${fillCounts(taskText(lang, 'undated'), { n: unscheduled })}`}
      </p>
      {conflicts.length > 0 && (
        <p data-testid="gantt-conflicts" className="px-1 text-amber-900 text-sm">
          {fillCounts(taskText(lang, 'conflicts'), { n: conflicts.length })}
        </p>
      )}
    </div>
  )
}

interface BarRowProps extends GanttBar {
  /** The range of the chart: its first day, and how many there are. */
  from: string
  span: number
  editable: boolean
  /** What it should wait for, and doesn't. */
  early?: string
  onOpen: (id: string) => void
  onMove: (id: string, dates: { start_date: string; due_date: string }) => Promise<boolean>
}

interface Drag {
  mode: DragMode
  x: number
  track: number
  days: number
}

function EarlyMark({ names }: { names: string }) {
  const { lang } = useLanguage()
  const text = fillTemplate(taskText(lang, 'starts_early'), { names })
  return (
    <span title={text} className="shrink-0 text-amber-700">
      <TriangleAlert aria-hidden className="size-4" />
      <span className="sr-only">{text}</span>
    </span>
  )
}

const monthAndDay = (date: string) => date.slice(5)

/** A task. While it is dragged nothing but its own row is drawn. Its name and a tap on its bar open its dates as fields. */
const BarRow = memo(function BarRow(props: BarRowProps) {
  const { id, title, progress, late, critical, from, span, editable, early, onOpen, onMove } = props
  const { lang } = useLanguage()
  const [drag, setDrag] = useState<Drag | null>(null)
  const dragged = useRef(false)

  const moved = drag?.days ? shiftBar(props, drag.days, drag.mode) : null
  const { start, end } = moved ? { start: moved.start_date, end: moved.due_date } : props
  const days = dayCount(start, end)
  const left = moved ? (diffDays(from, start) / span) * 100 : props.left
  const width = moved ? Math.max(MIN_WIDTH, (days / span) * 100) : props.width

  function press(event: PointerEvent<HTMLElement>) {
    dragged.current = false
    // A finger scrolls the chart.
    if (!editable || event.button !== 0 || event.pointerType === 'touch') return
    const { target, currentTarget, pointerId, clientX } = event
    currentTarget.setPointerCapture?.(pointerId)
    const mode = ((target instanceof HTMLElement && target.dataset.edge) || 'move') as DragMode
    setDrag({ mode, x: clientX, track: currentTarget.parentElement?.clientWidth ?? 0, days: 0 })
  }
  function pull({ clientX }: PointerEvent) {
    if (!drag) return
    const next = pixelsToDays(clientX - drag.x, drag.track, span)
    if (next === drag.days) return
    dragged.current = true
    setDrag({ ...drag, days: next })
  }
  async function release() {
    // It stays where it was dropped until that is saved.
    if (moved) await onMove(id, moved)
    setDrag(null)
  }
  const handle = (edge: DragMode, testId: string, side: string) => (
    <span
      data-edge={edge}
      data-testid={`${testId}-${id}`}
      className={`absolute inset-y-0 w-2 max-w-1/4 cursor-ew-resize hover:bg-white/40 pointer-coarse:hidden ${side}`}
    />
  )

  return (
    <div
      data-testid={`gantt-row-${id}`}
      data-record
      className={`${rowCls} h-9 items-center border-slate-100 border-b text-sm`}
    >
      <button
        type="button"
        title={title}
        onClick={() => onOpen(id)}
        className="sticky left-0 z-2 flex h-full min-w-0 cursor-pointer items-center gap-1.5 bg-white px-3 text-start hover:text-brand focus-visible:-outline-offset-2"
      >
        <bdi className="truncate">{title}</bdi>
        {early && <EarlyMark names={early} />}
      </button>
      <span className="relative h-5">
        <button
          type="button"
          tabIndex={-1}
          data-testid={`gantt-bar-${id}`}
          data-critical={critical ? 1 : 0}
          data-late={late ? 1 : 0}
          aria-label={`${title}: ${start} → ${end}`}
          onPointerDown={press}
          onPointerMove={pull}
          onPointerUp={release}
          onPointerCancel={() => setDrag(null)}
          onClick={() => dragged.current || onOpen(id)}
          className={`absolute inset-y-0 z-1 rounded ${late ? 'bg-rose-600' : 'bg-brand'} ${critical ? 'ring-2 ring-slate-900' : ''} ${editable ? 'cursor-grab' : 'cursor-pointer'} ${moved ? 'opacity-80' : ''}`}
          style={{ left: `${left}%`, width: `${width}%` }}
        >
          <span
            className={`absolute inset-y-0 left-0 rounded ${late ? 'bg-rose-800' : 'bg-brand-dark'}`}
            style={{ width: `${progress}%` }}
          />
          {width > 4 && (
            <span data-testid={`gantt-days-${id}`} className="relative whitespace-nowrap px-1 text-white text-xs">
              <bdi>{fillCounts(taskText(lang, 'days_short'), { n: days })}</bdi>
            </span>
          )}
          {editable && handle('resize-start', 'gantt-hs', 'left-0')}
          {editable && handle('resize-end', 'gantt-he', 'right-0')}
          {moved && (
            <span
              data-testid="gantt-drag-tip"
              className="absolute bottom-full left-0 z-3 mb-1 whitespace-nowrap rounded bg-slate-900 px-2 py-0.5 text-white text-xs"
            >
              {start} → {end}
            </span>
          )}
        </button>
      </span>
      <span data-testid={`gantt-period-${id}`} className="px-3 text-slate-700 text-xs leading-4">
        <span className="block whitespace-nowrap">
          {monthAndDay(start)} → {monthAndDay(end)}
        </span>
        <bdi className="text-slate-600">{fillCounts(taskText(lang, 'days'), { n: days })}</bdi>
      </span>
    </div>
  )
})
