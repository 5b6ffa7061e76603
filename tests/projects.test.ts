/*
 * Browser tests of the project views, run against one app that starts before them and closes after
 * them. Every test gets its own user and project from openProject, then works on the page while it
 * reads or changes the same rows through the owner's client. What the page writes may be stored
 * after a click has returned, so rows are polled until they match. A write through the client
 * plays the colleague at another screen.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { todayISO } from '../src/foundation/text/dates'
import { type App, formsSaved, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
// If startApp failed, app is still undefined, and the ?. keeps this hook from adding an error of
// its own.
afterAll(() => app?.close())

/** A running project of somebody, and his page with it. */
async function openProject(name: string) {
  const owner = await app.user(name)
  const values = { code: 'PRJ-001', name: 'Warehouse', status: 'active', start_date: todayISO() }
  // The project is stored before the page opens, so the list has its row to click.
  const { data: project } = await owner.client.from('projects').insert(values).select().single().throwOnError()
  const page = await app.openAs(owner.email, { width: 1440 })
  await openView(page, 'navgrp_projects', 'projects')
  await page.getByTestId('prj-row').click()
  await page.getByTestId('prj-list-empty').waitFor()
  // Sorted by creation, so a test can name a task by its place: [0] is the oldest, and an update
  // doesn't move it.
  const tasks = async () =>
    (await owner.client.from('project_tasks').select().order('created_at').throwOnError()).data as Record<
      string,
      unknown
    >[]
  return { owner, project, page, tasks }
}

/**
 * Presses at the middle of the element and lets go x and y pixels further. The position is
 * measured once and nothing is scrolled, so the element has to be in the window already.
 */
async function drag(page: Page, testId: string, x: number, y = 0): Promise<void> {
  const box = await page.getByTestId(testId).boundingBox()
  if (!box) throw new Error(`${testId} isn’t drawn`)
  const [left, top] = [box.x + box.width / 2, box.y + box.height / 2]
  await page.mouse.move(left, top)
  await page.mouse.down()
  // Two legs of four steps each give the page a run of move events, as a hand would, instead of
  // one jump to the target.
  await page.mouse.move(left + x / 2, top + y / 2, { steps: 4 })
  await page.mouse.move(left + x, top + y, { steps: 4 })
  await page.mouse.up()
}

test('a fit-out starts from its template, and a task that is moved in one view has moved in all', async () => {
  const { page, tasks } = await openProject('builder')
  await page.getByTestId('prj-tab-board').click()
  await page.getByTestId('brd-tpl-key').selectOption('fitout')
  await page.getByTestId('brd-tpl-apply').click()
  await expect.poll(async () => (await tasks()).length).toBe(6)
  // It has changed places meanwhile.
  expect(await page.getByTestId('brd-tpl-key').inputValue()).toBe('fitout')
  // The template's tasks come back in the order they were made, so the first three can be told
  // apart by place.
  const [survey, purchase, civil] = await tasks()
  expect(civil).toMatchObject({ title: 'Civil works', depends_on: [purchase.id] })

  // The plan begins with two tasks that don't wait for what they depend on.
  await page.getByTestId('prj-tab-gantt').click()
  await expect.poll(() => page.getByTestId('gantt-conflicts').textContent()).toMatch(/^2 /)
  await drag(page, `gantt-bar-${purchase.id}`, 200)
  // The bar moves on screen first; a changed start_date in the database shows that the move was
  // stored as well.
  await expect.poll(async () => (await tasks())[1].start_date).not.toBe(purchase.start_date)
  await expect.poll(() => page.getByTestId('gantt-conflicts').textContent()).toMatch(/^2 /)

  // The search is typed in one view and has to hold in the next ones: the calendar may show one
  // task or none, the board exactly one.
  await page.getByTestId('prj-f-q').fill('survey')
  await page.getByTestId('prj-tab-calendar').click()
  await expect.poll(() => page.getByTestId(/^cal-task-/).count()).toBeLessThan(2)
  await page.getByTestId('prj-tab-board').click()
  await expect.poll(() => page.getByTestId(/^brd-card-/).count()).toBe(1)
  // The distance between the left edges of the two columns is how far the card must travel
  // sideways; y stays 0.
  const [from, to] = await Promise.all(
    ['todo', 'review'].map(stage => page.getByTestId(`brd-col-${stage}`).boundingBox()),
  )
  await drag(page, `brd-card-${survey.id}`, (to?.x ?? 0) - (from?.x ?? 0))
  // Dropping the card changes two fields: the stage becomes that of the column, and the progress
  // becomes 80 with it.
  await expect.poll(async () => (await tasks())[0]).toMatchObject({ stage: 'review', progress: 80 })
  await page.getByTestId('brd-col-review').getByTestId(`brd-card-${survey.id}`).waitFor()
  // One step on from review ends the task, which the list then shows as a ticked box.
  await page.getByTestId(`brd-fwd-${survey.id}`).click()
  await page.getByTestId('prj-tab-list').click()
  await expect.poll(() => page.getByTestId(`prj-check-${survey.id}`).isChecked()).toBe(true)
})

// The owner's client changes a task while the page has it open, first in the side panel and then
// in the plan form on the board. Each time the page may write just the fields that were touched
// there.
test('two who change different fields of a task don’t undo each other', async () => {
  const { owner, page, project, tasks } = await openProject('planner')
  await page.getByTestId('prj-quick-todo').fill('Paint')
  await page.keyboard.press('Enter')
  const row = page.getByTestId('prj-task').first()
  await row.waitFor()
  // One after the other, without the mouse.
  await page.keyboard.type('Sweep')
  await page.keyboard.press('Enter')
  await expect.poll(async () => (await tasks()).map(({ title }) => title)).toEqual(['Paint', 'Sweep'])
  // The locator is looked up anew here, with two rows in the list. Its first row must be Paint, as
  // the checks below read that task as tasks()[0].
  const id = String(await row.getAttribute('data-task'))
  const change = (values: object) => owner.client.from('project_tasks').update(values).eq('id', id).throwOnError()

  await page.getByTestId(`prj-open-${id}`).click()
  // Comes after the panel has opened, so the panel holds the old title when it is left.
  await change({ title: 'Paint the hall', estimated_hours: 8 })
  // Through the title, which still says what it said, to the name.
  await page.getByTestId('task-panel-title').click()
  // Only the assignee is typed. If the panel wrote its whole record, the title would fall back to
  // Paint and the 8 hours would be gone.
  await page.getByTestId('task-panel-assignee').fill('Omar')
  await page.keyboard.press('Escape')
  await page.getByTestId('task-panel').waitFor({ state: 'detached' })
  await expect
    .poll(async () => (await tasks())[0])
    .toMatchObject({
      ...{ title: 'Paint the hall', assignee: 'Omar', estimated_hours: 8 },
    })

  await page.getByTestId('prj-tab-board').click()
  await page.getByTestId(`brd-edit-${id}`).click()
  const mop = { project_id: project.id, title: 'Mop' }
  const { data: mopping } = await owner.client.from('project_tasks').insert(mop).select().single().throwOnError()
  // The plan form is open already, so it doesn't start out with Sara or with the dependency on
  // Mop.
  await change({ assignee: 'Sara', depends_on: [mopping.id] })
  await page.getByTestId(`brd-priority-${id}`).selectOption('urgent')
  await page.getByTestId(`brd-deps-${id}`).fill('Sweep')
  await page.keyboard.press('Enter')
  await page.getByTestId(`brd-plan-${id}`).getByText('Sweep').waitFor()
  await page.getByTestId(`brd-plan-save-${id}`).click()
  // Sweep was made second and Mop third, so place 1 is still Sweep.
  const sweeping = (await tasks())[1].id
  // Both dependencies must survive: the colleague's Mop first, then Sweep, which was added on the
  // page. The comparison minds the order and the length.
  const depends_on = [mopping.id, sweeping]
  await expect.poll(async () => (await tasks())[0]).toMatchObject({ priority: 'urgent', assignee: 'Sara', depends_on })
  await formsSaved(page)

  // What a colleague adds elsewhere is no business of this page.
  const { data: other } = await owner.client.from('projects').insert({ code: 'B', name: 'B' }).select().single()
  // Addresses are gathered from here on, and decoded so that the filter can be compared as plain
  // text.
  const asked: string[] = []
  page.on('request', request => asked.push(decodeURIComponent(request.url())))
  await owner.client.from('project_tasks').insert({ project_id: other?.id, title: 'Elsewhere' })
  await page.getByTestId('prj-back').click()
  await page.getByTestId('prj-row').first().click()
  // At least one request must have been made, or the loop below would pass without having checked
  // anything.
  await expect.poll(() => asked.filter(url => url.includes('/project_tasks?')).length).toBeGreaterThan(0)
  for (const url of asked.filter(one => one.includes('/project_tasks?')))
    expect(url).toContain(`project_id=eq.${project.id}`)
})

test('however long its name is, a project shows its work high up in each view', async () => {
  const { owner, project, page } = await openProject('contractor')
  const name = 'Fit-out of the new head office of the Gulf Harbours company in Riyadh, second phase'
  await owner.client.from('projects').update({ name, end_date: todayISO() }).eq('id', project.id).throwOnError()
  const task = { project_id: project.id, title: 'Dig', due_date: '2026-01-01', start_date: '2025-12-01' }
  await owner.client.from('project_tasks').insert(task).throwOnError()
  const risk = { project_id: project.id, title: 'Rain', probability: 2, impact: 2 }
  await owner.client.from('project_risks').insert(risk).throwOnError()
  // The long name, the task and the risk were written behind the page's back, so it loads afresh
  // before anything is measured.
  await page.reload()
  await page.getByTestId('sidebar').waitFor()
  await openView(page, 'navgrp_projects', 'projects')
  await page.getByTestId('prj-row').click()

  // Touch can be switched on and off for a page that is already open through Chromium's own
  // protocol.
  const device = await page.context().newCDPSession(page)
  // Pairs of window width and the height in pixels above which the first record has to begin. At
  // 390 touch is on, since that is below 640; at 1440 it is off.
  for (const [width, highest] of [
    [1440, 350],
    [390, 400],
  ]) {
    await page.setViewportSize({ width, height: 800 })
    await device.send('Emulation.setTouchEmulationEnabled', { enabled: width < 640 })
    for (const view of ['list', 'board', 'gantt', 'risks']) {
      await page.getByTestId(`prj-tab-${view}`).click()
      const first = page.locator('[data-record]').first()
      // While nothing is drawn there is no box and y is undefined, which fails the comparison and
      // is tried again until the view has settled.
      await expect
        .poll(async () => (await first.boundingBox())?.y, { message: `${view} at ${width}` })
        .toBeLessThan(highest)
    }
  }
})
