import { act, createEvent, fireEvent, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { Project, ProjectTask } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { GanttView } from './GanttView'
import { ProjectCalendar } from './ProjectCalendar'
import { TaskBoard } from './TaskBoard'
import { TaskList } from './TaskList'
import { TaskPanel } from './TaskPanel'
import { TaskTemplateBar } from './TaskTemplateBar'
import { testTask as task } from './testTask'

const TODAY = '2026-03-10'
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})
const project = { id: 'project', status: 'active', start_date: null, end_date: null } as Project

const view = (tasks: ProjectTask[], editable = true) => {
  const source = { insertRow: vi.fn(async () => null), updateRow: vi.fn(async () => true), changeRow: vi.fn() }
  return { source, props: { project, tasks, source, editable, today: TODAY, onOpenTask: vi.fn() } }
}

function drop(carried: string, on: string): void {
  const target = field(on)
  const event = createEvent.drop(target)
  Object.defineProperty(event, 'dataTransfer', { value: { getData: () => carried } })
  fireEvent(target, event)
}

test.each([
  ['before its start', '2026-03-02', { due_date: '2026-03-02', start_date: '2026-03-02' }],
  ['after it', '2026-03-20', { due_date: '2026-03-20' }],
  ['where it is', '2026-03-12', null],
])('a task dropped on a day %s', (_, day, saved) => {
  const { source, props } = view([task('a', { start_date: '2026-03-05', due_date: '2026-03-12' })])
  show(<ProjectCalendar {...props} />)
  drop('a', `cal-day-${day}`)
  drop('something else', `cal-day-${day}`)
  expect(source.updateRow.mock.calls).toEqual(saved ? [['a', saved]] : [])
})

test('a card moves by its arrows, and is dropped anywhere but where it is', () => {
  const { source, props } = view([task('a', { stage: 'review', progress: 100 })])
  show(<TaskBoard {...props} all={props.tasks} onOpen={props.onOpenTask} />)
  drop('a', 'brd-col-review')
  click('brd-back-a')
  drop('a', 'brd-col-done')
  expect(source.updateRow.mock.calls).toEqual([
    ['a', { stage: 'doing', status: 'open', progress: 99 }],
    ['a', { stage: 'done', status: 'done', progress: 100 }],
  ])
})

test('who may only read can move nothing in any view', () => {
  const { source, props } = view([task('a', { due_date: TODAY })], false)
  const { unmount } = show(<TaskBoard {...props} all={props.tasks} onOpen={props.onOpenTask} />)
  drop('a', 'brd-col-done')
  expect(screen.queryByTestId('brd-fwd-a')).toBeNull()
  unmount()
  show(<ProjectCalendar {...props} />)
  drop('a', 'cal-day-2026-03-20')
  expect(field('cal-task-a').draggable).toBe(false)
  show(<GanttView {...props} />)
  expect(screen.queryByTestId('gantt-hs-a')).toBeNull()
  show(<TaskList {...props} all={props.tasks} groupBy="stage" sortKey="manual" ext />)
  expect([field('prj-check-a').disabled, field('prj-stage-a').disabled]).toEqual([true, true])
  expect(screen.queryByTestId('prj-quick-todo')).toBeNull()
  expect(source.updateRow).not.toHaveBeenCalled()
})

test('a parent is as far as all its sub-tasks, whatever the filter leaves of them', () => {
  const house = task('house')
  const [roof, wall] = [task('roof', { parent_id: 'house', status: 'done' }), task('wall', { parent_id: 'house' })]
  const { props } = view([house, wall])
  show(<TaskList {...props} all={[house, roof, wall]} groupBy="none" sortKey="manual" ext />)
  expect(screen.getByText('1/2')).toBeTruthy()
  expect(screen.getByText('50%')).toBeTruthy()
})

test('a new task belongs to the group that it was typed in, and comes back when it wasn’t saved', async () => {
  const { source, props } = view([task('a', { assignee: 'Omar' })])
  const { rerender } = show(<TaskList {...props} all={props.tasks} groupBy="stage" sortKey="manual" ext />)
  const add = async (group: string) => {
    type(`prj-quick-${group}`, ' Paint ')
    fireEvent.submit(field(`prj-quick-${group}`))
    await vi.waitFor(() => expect(source.insertRow).toHaveBeenCalled())
    await vi.waitFor(() => expect(field(`prj-quick-${group}`).value).toBe(' Paint '))
    return source.insertRow.mock.lastCall as unknown[]
  }
  const paint = { project_id: 'project', title: 'Paint' }
  expect(await add('done')).toEqual([{ ...paint, stage: 'done', status: 'done', progress: 100 }])
  rerender(<TaskList {...props} all={props.tasks} groupBy="assignee" sortKey="manual" ext />)
  expect(await add('Omar')).toEqual([{ ...paint, assignee: 'Omar' }])
})

test('a template that broke off goes on where it stopped', async () => {
  const tasks: ProjectTask[] = []
  const insertRow = vi.fn(async (sent: object) => {
    if (insertRow.mock.calls.length === 3) return null
    tasks.push(task(`${tasks.length}`, sent))
    return tasks.at(-1) as ProjectTask
  })
  show(<TaskTemplateBar project={project} source={{ insertRow }} tasks={tasks} today={TODAY} />)
  await act(async () => click('brd-tpl-apply'))
  expect(tasks).toHaveLength(2)
  await act(async () => click('brd-tpl-apply'))
  expect(tasks.map(({ title, depends_on }) => [title, ...depends_on])).toEqual([
    ['Plan & scope'],
    ['Execution', '0'],
    ['Review & test', '1'],
    ['Handover & close', '2'],
  ])
})

/** The panel of the first task. */
function showPanel({ source, props }: ReturnType<typeof view>) {
  vi.stubGlobal('fetch', async () => Response.json([]))
  tenantContext.set({ id: 'company', scoped: true, opt: {} })
  const onClose = vi.fn()
  const panel = { ...props, task: props.tasks[0], source: { ...source, deleteRow: vi.fn(), setRows: vi.fn() } }
  show(<TaskPanel {...panel} canEdit ext user="Lina" onClose={onClose} />)
  return onClose
}

test('a comment that was begun isn’t lost on the way to a sub-task', () => {
  const confirm = vi.spyOn(window, 'confirm').mockReturnValue(false)
  const shown = view([task('house'), task('roof', { parent_id: 'house' })])
  showPanel(shown)
  fireEvent.click(screen.getByText('roof'))
  expect(shown.props.onOpenTask).toHaveBeenCalledOnce()
  fireEvent.focusIn(field('task-comment-input'))
  type('task-comment-input', 'Mind the tiles')
  fireEvent.click(screen.getByText('roof'))
  expect(confirm).toHaveBeenCalledOnce()
  expect(shown.props.onOpenTask).toHaveBeenCalledOnce()
})

test('a description that couldn’t be saved stays where it was typed', async () => {
  const confirm = vi.spyOn(window, 'confirm').mockReturnValue(true)
  const shown = view([task('house')])
  shown.source.updateRow.mockResolvedValue(false)
  const onClose = showPanel(shown)
  field('task-panel-description').focus()
  type('task-panel-description', 'Half a page')
  await act(async () => click('task-panel-close'))
  expect(shown.source.updateRow).toHaveBeenCalledOnce()
  expect(field('task-panel-description').value).toBe('Half a page')
  expect([onClose, confirm].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
  await act(async () => fireEvent(window, new Event('online')))
  expect(shown.source.updateRow).toHaveBeenCalledTimes(2)
  click('task-panel-close')
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce())
  expect(confirm).toHaveBeenCalledOnce()
})

test('a bar that is pulled shows its new dates, and is saved when it is let go', async () => {
  const { source, props } = view([task('a', { start_date: '2026-03-01', due_date: '2026-03-10' })])
  show(<GanttView {...props} />)
  const bar = field('gantt-bar-a')
  // Nothing is laid out here.
  Object.defineProperty(bar.parentElement, 'clientWidth', { value: 100 })
  fireEvent.pointerDown(field('gantt-he-a'), { button: 0, clientX: 100 })
  fireEvent.pointerMove(bar, { clientX: 79 })
  expect(field('gantt-drag-tip').textContent).toBe('2026-03-01 → 2026-03-08')
  expect(source.updateRow).not.toHaveBeenCalled()
  fireEvent.pointerUp(bar)
  expect(source.updateRow.mock.calls).toEqual([['a', { start_date: '2026-03-01', due_date: '2026-03-08' }]])
  await vi.waitFor(() => expect(screen.queryByTestId('gantt-drag-tip')).toBeNull())
})
