/*
 * Decides what a task's fields mean on screen and what may be saved, without touching the server.
 * Stage, status and progress are kept in step by the patches, and the same reading of them serves
 * filters, groups and figures. Sub-tasks are found through `splitSubtasks`, on which both the
 * filter and the project's figures build. Functions that depend on the day take `today` as ISO
 * text, and none of them changes the lists it is given. The order of keys in several tables is
 * also the order on screen.
 */
import type { ProjectTask } from '../../foundation/backend/schema'
import { groupBy } from '../../foundation/perList'
import type { StatusTable } from '../../foundation/records/statuses'
import { diffDays } from '../../foundation/text/dates'
import type { Bilingual } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { arabicOrder, oldestFirst, textOrder } from '../../foundation/text/order'

/**
 * Without null: a stored task may have no stage, and `taskStageOf` fills that in.
 */
export type TaskStage = NonNullable<ProjectTask['stage']>
export type TaskPriority = ProjectTask['priority']
export type TaskPatch = Partial<ProjectTask>

/** In the order of the board's columns. */
export const TASK_STAGES: StatusTable<TaskStage> = {
  todo: { ar: 'للتنفيذ', en: 'To do', tone: 'none' },
  doing: { ar: 'قيد العمل', en: 'In progress', tone: 'info' },
  review: { ar: 'مراجعة', en: 'Review', tone: 'warn' },
  done: { ar: 'منجز', en: 'Done', tone: 'good' },
}

/** In the order of menus. */
export const TASK_PRIORITIES: StatusTable<TaskPriority> = {
  low: { ar: 'منخفضة', en: 'Low', tone: 'none' },
  normal: { ar: 'عادية', en: 'Normal', tone: 'info' },
  high: { ar: 'عالية', en: 'High', tone: 'warn' },
  urgent: { ar: 'عاجلة', en: 'Urgent', tone: 'risk' },
}

/**
 * Lower numbers come first when sorting, and the order of the keys here gives the order of the
 * priority groups. Both have to be kept the same.
 */
export const PRIORITY_RANK: Record<TaskPriority, number> = { urgent: 0, high: 1, normal: 2, low: 3 }

export const DUE_BUCKETS = {
  late: { ar: 'متأخرة', en: 'Overdue' },
  week: { ar: 'خلال 7 أيام', en: 'Next 7 days' },
  later: { ar: 'لاحقاً', en: 'Later' },
  none: { ar: 'بلا تاريخ', en: 'No date' },
} satisfies Record<string, Bilingual>

/** Stands for nobody, where a name is chosen. */
export const UNASSIGNED = '__none'

/**
 * `Object.keys` keeps the order in which the table is written, which `groupTasks` relies on.
 */
const keysOf = <Key extends string>(table: Record<Key, unknown>) => Object.keys(table) as Key[]

// Stages ---------------------------------------------------------------------------------------------------------------

/** The stage that a task is shown at: that of a done task is done, and of one that never had any what its progress says. */
export function taskStageOf({
  status,
  stage,
  progress,
}: Pick<ProjectTask, 'status' | 'stage' | 'progress'>): TaskStage {
  if (status === 'done') return 'done'
  return stage ?? (progress > 0 ? 'doing' : 'todo')
}

/** What moving a task to a stage changes. */
export function taskStagePatch({ progress }: Pick<ProjectTask, 'progress'>, stage: TaskStage): TaskPatch {
  // Status, stage and progress change together, so that no two of them contradict each other.
  if (stage === 'done') return { stage, status: 'done', progress: 100 }
  if (stage === 'todo') return { stage, status: 'open', progress: 0 }
  // Raises but never lowers: 40 becomes 80, and 95 stays 95.
  if (stage === 'review') return { stage, status: 'open', progress: Math.max(progress, 80) }
  // In progress means begun and not finished, so 0 becomes 10 and 100 becomes 99. In between, the
  // patch has no progress at all and the stored one stays.
  return { stage, status: 'open', ...(progress <= 0 && { progress: 10 }), ...(progress >= 100 && { progress: 99 }) }
}

export const toggleDonePatch = ({ status }: Pick<ProjectTask, 'status'>): TaskPatch =>
  status === 'done'
    ? { status: 'open', stage: 'doing', progress: 99 }
    : { status: 'done', stage: 'done', progress: 100 }

// Checks ---------------------------------------------------------------------------------------------------------------

export type TaskIssue = 'title' | 'dates' | 'self_dep' | 'cycle'

/** What keeps a task from being saved as it is. `tasks` are all of its project. */
export function taskIssues(candidate: ProjectTask, tasks: readonly ProjectTask[]): TaskIssue | null {
  const { id, title, start_date, due_date, depends_on } = candidate
  if (!title.trim()) return 'title'
  // Text in ISO form compares as dates do. One day for both is fine, and a missing date can't be
  // wrong.
  if (start_date && due_date && due_date < start_date) return 'dates'
  // Has to come before the circle check, which would report the same task as `cycle`.
  if (depends_on.includes(id)) return 'self_dep'
  // The stored version gives way to the edited one, or the check would judge the old waits.
  return hasDependencyCycle(tasks.map(task => (task.id === id ? candidate : task))) ? 'cycle' : null
}

type Dependent = Pick<ProjectTask, 'id' | 'depends_on'>

/**
 * Takes away tasks that nobody waits for, again and again; what can't be taken away is in a circle
 * or is awaited from one. It uses no recursion, so long chains are no problem.
 */
export function hasDependencyCycle(tasks: readonly Dependent[]): boolean {
  const awaited = new Map(tasks.map(({ id, depends_on }) => [id, depends_on]))
  // How many tasks still wait for each one.
  const waiting = new Map(tasks.map(({ id }) => [id, 0]))
  for (const { depends_on } of tasks) {
    // A wait that is named twice counts once, here and in the loop below; counting them
    // differently would spoil the zero. Ids outside the list are passed over.
    for (const id of new Set(depends_on)) if (awaited.has(id)) waiting.set(id, (waiting.get(id) ?? 0) + 1)
  }
  // Whoever nobody waits for leaves the list, with what it waits for. A circle never gets that far.
  const free = [...waiting].filter(([, count]) => count === 0).map(([id]) => id)
  // The list grows while it is walked, and the loop reaches what is pushed as well.
  for (const id of free) {
    for (const next of new Set(awaited.get(id))) {
      const count = waiting.get(next)
      if (count === undefined) continue
      waiting.set(next, count - 1)
      // The last one that waited has just left. Asking for exactly 1 means that nothing is pushed
      // twice.
      if (count === 1) free.push(next)
    }
  }
  // If a waits for c, c for b and b for a, each has a count of 1, nobody is free, and 0 is less
  // than 3.
  return free.length < awaited.size
}

// Dates ----------------------------------------------------------------------------------------------------------------

export const isOverdue = ({ status, due_date }: Pick<ProjectTask, 'status' | 'due_date'>, today: string): boolean =>
  status === 'open' && Boolean(due_date) && String(due_date).slice(0, 10) < today

/**
 * Looks at the date and not at the status, unlike `isOverdue`; whoever needs open tasks must ask
 * for that too.
 */
export function dueBucket({ due_date }: Pick<ProjectTask, 'due_date'>, today: string): keyof typeof DUE_BUCKETS {
  if (!due_date) return 'none'
  // Must come before the next line, where a day in the past would give a negative number and pass
  // as within the week.
  if (due_date.slice(0, 10) < today) return 'late'
  return diffDays(today, due_date.slice(0, 10)) <= 7 ? 'week' : 'later'
}

// Sub-tasks ------------------------------------------------------------------------------------------------------------

export interface TaskTree {
  /**
   * In the order of the list, as are the sub-tasks of each parent.
   */
  tops: ProjectTask[]
  /** The sub-tasks of each task that has some. */
  kids: Map<string, ProjectTask[]>
}

export function splitSubtasks(tasks: readonly ProjectTask[]): TaskTree {
  const ids = new Set(tasks.map(({ id }) => id))
  const tops: ProjectTask[] = []
  const kids: TaskTree['kids'] = new Map()
  for (const task of tasks) {
    const parent = task.parent_id
    // A task whose parent isn't in the list, or that names itself, stands at the top, so it
    // doesn't vanish from a list that holds just some of the tasks.
    if (!parent || parent === task.id || !ids.has(parent)) tops.push(task)
    else if (kids.has(parent)) kids.get(parent)?.push(task)
    else kids.set(parent, [task])
  }
  return { tops, kids }
}

/** The tasks that are work themselves: those without sub-tasks. */
export function leafTasks(tasks: readonly ProjectTask[]): ProjectTask[] {
  const { kids } = splitSubtasks(tasks)
  return tasks.filter(({ id }) => !kids.has(id))
}

/** How far some tasks are together, in whole percent, each by its weight. */
export function weightedProgress(tasks: readonly ProjectTask[]): number {
  let [done, all] = [0, 0]
  for (const task of tasks) {
    // A weight that is missing or 0 counts as 1, so the task still has a say.
    const weight = num(task.weight) || 1
    all += weight
    done += weight * (task.status === 'done' ? 100 : num(task.progress))
  }
  // `done` already holds percent times weight, so dividing by the weights gives percent: weight 3
  // done and weight 1 at 20 make 320 / 4 = 80. An empty list gives 0.
  return all === 0 ? 0 : Math.round(done / all)
}

export function subtaskProgress(task: ProjectTask, subtasks: readonly ProjectTask[] = []) {
  // Cancelled sub-tasks neither hold the parent back nor push it on. If no others are left, the
  // parent's own progress is used.
  const counted = subtasks.filter(({ status }) => status !== 'cancelled')
  if (counted.length === 0) {
    return { has: false, total: 0, done: 0, progress: task.status === 'done' ? 100 : num(task.progress) }
  }
  const done = counted.filter(({ status }) => status === 'done').length
  return { has: true, total: counted.length, done, progress: weightedProgress(counted) }
}

/** The tasks that a project's figures count. */
export const countedTasks = (tasks: readonly ProjectTask[]) =>
  leafTasks(tasks).filter(({ status }) => status !== 'cancelled')

/** The tasks behind each figure of a project. */
export function tasksBehind(tasks: readonly ProjectTask[], today: string) {
  // The other three are drawn from this list. A task is in at most one of them: overdue and due
  // soon both need the status open, and the `week` bucket begins with today.
  const total = countedTasks(tasks)
  return {
    total,
    done: total.filter(({ status }) => status === 'done'),
    overdue: total.filter(task => isOverdue(task, today)),
    dueSoon: total.filter(task => task.status === 'open' && dueBucket(task, today) === 'week'),
  }
}

/** @spare */
export function taskStats(tasks: readonly ProjectTask[], today: string) {
  const { total, done, overdue, dueSoon } = tasksBehind(tasks, today)
  return { total: total.length, done: done.length, overdue: overdue.length, dueSoon: dueSoon.length }
}

// Filter ---------------------------------------------------------------------------------------------------------------

export const DEFAULT_TASK_FILTER = {
  q: '',
  /** A name, or `UNASSIGNED`. */
  assignee: '',
  priority: '' as TaskPriority | '',
  stage: '' as TaskStage | '',
  overdue: false,
  showDone: true,
}
export type TaskFilter = typeof DEFAULT_TASK_FILTER

/**
 * Tags that aren't a list give none, and blank or non-text entries are dropped, so the search can
 * lower the case of each one.
 */
export const taskTags = ({ tags }: Pick<ProjectTask, 'tags'>): string[] =>
  Array.isArray(tags) ? tags.filter(tag => typeof tag === 'string' && tag.trim()) : []

export function taskMatches(task: ProjectTask, filter: TaskFilter, today: string): boolean {
  // An empty field of the filter lets everything through, and those that are set must all agree.
  // The words are looked for as one piece in title, assignee, description or a single tag.
  const q = filter.q.trim().toLowerCase()
  const { title, assignee, description } = task
  return (
    (!q || [title, assignee, description, ...taskTags(task)].some(text => text?.toLowerCase().includes(q))) &&
    (!filter.assignee || (filter.assignee === UNASSIGNED ? !assignee : assignee === filter.assignee)) &&
    (!filter.priority || task.priority === filter.priority) &&
    (!filter.stage || taskStageOf(task) === filter.stage) &&
    (!filter.overdue || isOverdue(task, today)) &&
    (filter.showDone || task.status !== 'done')
  )
}

/**
 * Has to know each field that `taskMatches` asks for. One that is missing here would do nothing on
 * its own, because `filterTasks` stops early.
 */
export const taskFilterActive = (filter: TaskFilter): boolean =>
  Boolean(filter.q.trim() || filter.assignee || filter.priority || filter.stage || filter.overdue || !filter.showDone)

/** The tasks that match, and those with a sub-task that does. */
export function filterTasks(tasks: ProjectTask[], filter: TaskFilter, today: string): ProjectTask[] {
  if (!taskFilterActive(filter)) return tasks
  // Holds the task objects themselves. `splitSubtasks` passes on the same objects, so its
  // sub-tasks can be looked up here.
  const found = new Set(tasks.filter(task => taskMatches(task, filter, today)))
  const { kids } = splitSubtasks(tasks)
  // Looks one level down: a match keeps its direct parent, but not the parent of that one.
  // Filtering the full list keeps its order.
  return tasks.filter(task => found.has(task) || kids.get(task.id)?.some(kid => found.has(kid)))
}

/**
 * Nobody becomes an empty text and is dropped, so the list has each name once.
 */
export const taskAssignees = (tasks: readonly ProjectTask[]): string[] =>
  [...new Set(tasks.map(({ assignee }) => assignee ?? ''))].filter(Boolean).sort(textOrder.compare)

// Order ----------------------------------------------------------------------------------------------------------------

export const TASK_GROUPINGS = {
  stage: { ar: 'التجميع: المرحلة', en: 'Group: stage' },
  assignee: { ar: 'التجميع: المسؤول', en: 'Group: assignee' },
  priority: { ar: 'التجميع: الأولوية', en: 'Group: priority' },
  due: { ar: 'التجميع: الاستحقاق', en: 'Group: due date' },
  none: { ar: 'بدون تجميع', en: 'No grouping' },
} satisfies Record<string, Bilingual>
export type TaskGrouping = keyof typeof TASK_GROUPINGS

export interface TaskGroup {
  /**
   * A stage, a priority, a due bucket or a name, according to the grouping; `UNASSIGNED` for
   * nobody and `all` without grouping.
   */
  key: string
  tasks: ProjectTask[]
}

export function groupTasks(tasks: ProjectTask[], grouping: TaskGrouping, today: string): TaskGroup[] {
  if (grouping === 'none') return [{ key: 'all', tasks }]
  const keyOf = {
    stage: taskStageOf,
    // An empty name counts as nobody too, as it does in the filter.
    assignee: ({ assignee }: ProjectTask) => assignee || UNASSIGNED,
    priority: ({ priority }: ProjectTask) => priority,
    due: (task: ProjectTask) => dueBucket(task, today),
  }[grouping]
  // All stages are there to add to, also those without a task.
  const stages: [string, ProjectTask[]][] = grouping === 'stage' ? keysOf(TASK_STAGES).map(key => [key, []]) : []
  // A key that comes again replaces the value but keeps its first place. So the stages stay in the
  // order of the board, and those without tasks keep their empty list.
  const groups = new Map([...stages, ...groupBy(tasks, keyOf)])
  const places: string[] = grouping === 'due' ? keysOf(DUE_BUCKETS) : grouping === 'priority' ? [...RANKED] : []
  const sorted = [...groups].map(([key, members]) => ({ key, tasks: members }))
  // Without this, groups would stand in the order in which the tasks happen to bring them up.
  if (places.length > 0) sorted.sort((a, b) => places.indexOf(a.key) - places.indexOf(b.key))
  if (grouping === 'assignee') {
    // The first part is 1 just for the group of nobody, which puts it last; among names it is 0
    // and the text order decides.
    sorted.sort(
      (a, b) => Number(a.key === UNASSIGNED) - Number(b.key === UNASSIGNED) || textOrder.compare(a.key, b.key),
    )
  }
  return sorted
}
/**
 * Read when `groupTasks` runs, not when it is declared, so it can stand below it.
 */
const RANKED = keysOf(PRIORITY_RANK)

export const TASK_ORDERS = {
  manual: { ar: 'الترتيب: الإضافة', en: 'Sort: added' },
  due: { ar: 'الترتيب: الاستحقاق', en: 'Sort: due date' },
  priority: { ar: 'الترتيب: الأولوية', en: 'Sort: priority' },
  title: { ar: 'الترتيب: الاسم', en: 'Sort: name' },
  progress: { ar: 'الترتيب: الإنجاز', en: 'Sort: progress' },
} satisfies Record<string, Bilingual>
export type TaskOrder = keyof typeof TASK_ORDERS

const ORDERS: Record<TaskOrder, (a: ProjectTask, b: ProjectTask) => number> = {
  // Tasks with the same place are ordered by when they were made.
  manual: (a, b) => a.sort_order - b.sort_order || oldestFirst(a.created_at, b.created_at),
  // As text, `9999` comes after the usual four-digit years, so tasks without a date go to the end.
  due: (a, b) => oldestFirst(a.due_date ?? '9999', b.due_date ?? '9999'),
  priority: (a, b) => PRIORITY_RANK[a.priority] - PRIORITY_RANK[b.priority],
  title: (a, b) => arabicOrder.compare(a.title, b.title),
  // Turned round compared with the others: the highest progress comes first.
  progress: (a, b) => b.progress - a.progress,
}

/**
 * Sorts a copy, because `sort` would reorder the caller's list in place. Equal tasks keep the
 * order they had.
 */
export const sortTasks = (tasks: readonly ProjectTask[], key: TaskOrder): ProjectTask[] => [...tasks].sort(ORDERS[key])
