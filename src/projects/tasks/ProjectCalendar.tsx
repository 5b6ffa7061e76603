import { ChevronLeft, ChevronRight } from 'lucide-react'
import { memo, useMemo, useState } from 'react'
import type { Project, ProjectTask } from '../../foundation/backend/schema'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { cardCls, compactBtnCls, iconBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { monthLabel, shiftMonth, WEEKDAY_NAMES } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { type CalendarDay, calendarWeeks } from './calendarWeeks'
import { isOverdue, type TaskPriority } from './taskRules'
import { type TaskTextKey, taskText } from './texts'
import { carryTask, useTaskDrop } from './useTaskDrop'

interface ProjectCalendarProps {
  project: Project
  /** Those that the filter leaves. */
  tasks: ProjectTask[]
  source: Pick<TableSource<'project_tasks'>, 'updateRow'>
  editable: boolean
  today: string
  onOpenTask: (id: string) => void
}

const MAX_SHOWN = 3

const LOOKS: Record<TaskPriority, string> = {
  urgent: 'bg-rose-50 text-rose-900',
  high: 'bg-amber-100 text-amber-950',
  normal: 'bg-brand-soft text-brand-dark',
  low: 'bg-slate-100 text-slate-700',
}

/** Weeks begin on Saturday here. */
const weekdays = (lang: Lang) => [...WEEKDAY_NAMES[lang].slice(6), ...WEEKDAY_NAMES[lang].slice(0, 6)]

/** The tasks of a project by the days on which they are due. */
export function ProjectCalendar({ project, tasks, source, editable, today, onOpenTask }: ProjectCalendarProps) {
  const { lang, dir } = useLanguage()
  const text = (key: TaskTextKey) => taskText(lang, key)
  const [month, setMonth] = useState(today.slice(0, 7))
  const weeks = useMemo(() => calendarWeeks(month, tasks, today), [month, tasks, today])
  const undated = tasks.filter(
    ({ status, due_date, start_date }) => status !== 'cancelled' && !due_date && !start_date,
  ).length
  const [Previous, Next] = dir === 'rtl' ? [ChevronRight, ChevronLeft] : [ChevronLeft, ChevronRight]

  function reschedule(id: string, date: string) {
    const task = tasks.find(one => one.id === id)
    if (!task || task.due_date === date) return
    const startsLater = task.start_date && task.start_date > date
    source.updateRow(id, { due_date: date, ...(startsLater && { start_date: date }) })
  }
  const turn = (testId: string, label: TaskTextKey, delta: number, Icon: typeof Previous) => (
    <button
      type="button"
      data-testid={testId}
      aria-label={text(label)}
      title={text(label)}
      onClick={() => setMonth(shiftMonth(month, delta))}
      className={iconBtnCls}
    >
      <Icon aria-hidden className="size-5" />
    </button>
  )

  return (
    <div data-testid="prj-calendar" className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap items-center gap-x-1 gap-y-2 sm:gap-x-2">
        {turn('cal-prev', 'previous_month', -1, Previous)}
        <h3 data-testid="cal-title" className="text-center max-sm:text-sm sm:min-w-32 font-semibold text-slate-900">
          {monthLabel(month, lang)}
        </h3>
        {turn('cal-next', 'next_month', 1, Next)}
        <button
          type="button"
          data-testid="cal-today"
          onClick={() => setMonth(today.slice(0, 7))}
          className={`${secondaryBtnCls} ${compactBtnCls}`}
        >
          {text('today')}
        </button>
        {project.start_date && (
          <button
            type="button"
            data-testid="cal-start"
            onClick={() => setMonth((project.start_date ?? today).slice(0, 7))}
            className={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            {text('project_start')}
          </button>
        )}
      </div>
      <div className={`${cardCls} overflow-clip`}>
        <div className="grid grid-cols-7 border-slate-200 border-b bg-slate-50 text-center text-slate-600 text-xs">
          {weekdays(lang).map(name => (
            <span key={name} className="py-1.5">
              {name}
            </span>
          ))}
        </div>
        {weeks.map(week => (
          <div key={week[0].date} className="grid grid-cols-7 not-last:border-b border-slate-200">
            {week.map(day => (
              <Day
                key={day.date}
                day={day}
                editable={editable}
                today={today}
                onOpenTask={onOpenTask}
                onDropped={reschedule}
              />
            ))}
          </div>
        ))}
      </div>
      <p className="px-1 text-slate-600 text-sm">
        {text('calendar_hint')}
        {undated > 0 && ` · ${fillCounts(text('no_date'), { n: undated })}`}
      </p>
    </div>
  )
}

interface DayProps {
  day: CalendarDay
  editable: boolean
  today: string
  onOpenTask: (id: string) => void
  onDropped: (id: string, date: string) => void
}

function Day({ day, editable, today, onOpenTask, onDropped }: DayProps) {
  const { date, tasks } = day
  const { over, target } = useTaskDrop(editable, id => onDropped(id, date))
  return (
    <div
      data-testid={`cal-day-${date}`}
      {...target}
      className={`min-h-24 min-w-0 border-slate-200 p-1 not-last:border-e ${day.inMonth ? '' : 'bg-slate-50'} ${over ? 'outline-2 outline-brand -outline-offset-2' : ''}`}
    >
      <span
        className={`mb-0.5 inline-grid size-6 place-content-center rounded-full text-xs ${day.isToday ? 'bg-brand font-semibold text-white' : day.inMonth ? 'text-slate-800' : 'text-slate-500'}`}
      >
        {day.day}
      </span>
      <DayTasks tasks={tasks} editable={editable} today={today} onOpenTask={onOpenTask} />
    </div>
  )
}

const DayTasks = memo(function DayTasks(props: Omit<DayProps, 'day' | 'onDropped'> & { tasks: ProjectTask[] }) {
  const { tasks, editable, today, onOpenTask } = props
  const lookOf = (task: ProjectTask) => {
    if (isOverdue(task, today)) return 'bg-rose-600 text-white'
    return task.status === 'done' ? 'bg-emerald-50 text-emerald-900 line-through' : LOOKS[task.priority]
  }
  return (
    <>
      {tasks.slice(0, MAX_SHOWN).map(task => (
        <button
          key={task.id}
          type="button"
          data-testid={`cal-task-${task.id}`}
          title={task.title}
          draggable={editable}
          onDragStart={carryTask(task.id)}
          onClick={() => onOpenTask(task.id)}
          className={`mb-0.5 block w-full cursor-pointer truncate rounded px-1.5 py-0.5 text-start text-xs pointer-coarse:min-h-8 ${lookOf(task)}`}
        >
          <bdi>{task.title}</bdi>
        </button>
      ))}
      {tasks.length > MAX_SHOWN && (
        <bdi dir="ltr" className="px-1.5 text-slate-600 text-xs">
          +{tasks.length - MAX_SHOWN}
        </bdi>
      )}
    </>
  )
})
