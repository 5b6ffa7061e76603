/*
 * Measures project planning, first the critical path as a plain calculation and then the screens
 * in a real page. The company gets 300 projects with 60,000 tasks, of which one project holds
 * 2,000. The page opens the list of projects, then one project, and then each of its views, with a
 * drag in those that allow it. `until` times a click inside the page, and `dragCost` asks the
 * browser how long it worked. The steps share one page, so each relies on where the last one left
 * it.
 */
import type { Page } from 'playwright-core'
import { criticalPath } from '../../src/projects/tasks/ganttLayout'
import { testTask } from '../../src/projects/tasks/testTask'
import { startApp } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany } from './company/openCompany'
import { milliseconds, type Report, timesOf, usualAndLongest } from './report'

const PROJECTS = 300
/**
 * The first 2,000 go to the largest project and the other 58,000 are spread over 299, about 194
 * each.
 */
const TASKS = 60_000
/** Of the largest project. */
const MANY = 2000
/**
 * The work of a drag is divided by this, so it must be the number of moves really sent.
 */
const STEPS = 60

/**
 * `Date.UTC` carries surplus days into the next month: 0 gives 2026-01-01 and 31 gives 2026-02-01.
 * Staying in UTC keeps the local time zone from shifting the date.
 */
const day = (after: number) => new Date(Date.UTC(2026, 0, 1 + after)).toISOString().slice(0, 10)

/** Milliseconds from a click until something is drawn. */
const until = (page: Page, testId: string, shown: string) =>
  page
    .getByTestId(testId)
    .first()
    .evaluate(async (button, shown) => {
      const started = performance.now()
      button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
      // Ends at once if the selector matches already, so callers must first leave the view that
      // they want to time.
      while (!document.querySelector(shown)) await new Promise(requestAnimationFrame)
      await new Promise(drawn => setTimeout(drawn))
      return performance.now() - started
    }, shown)

/** How long the page works for each step of a drag. */
async function dragCost(page: Page, grabbed: string, by: [x: number, y: number]): Promise<number> {
  // The browser's own counters are reached through a DevTools session, which Playwright offers for
  // Chromium only.
  const device = await page.context().newCDPSession(page)
  await device.send('Performance.enable')
  const worked = async () => {
    const { metrics } = await device.send('Performance.getMetrics')
    // `TaskDuration` is a running total in seconds. It is turned into milliseconds here, and only
    // the difference of two readings means anything.
    return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0) * 1000
  }
  const box = await page.locator(grabbed).first().boundingBox()
  if (!box) throw new Error(`Nothing to drag: ${grabbed}`)
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  await page.mouse.move(x, y)
  await page.mouse.down()
  // A first small move lets the drag begin before the first reading, so that starting it isn't
  // counted as a step.
  await page.mouse.move(x + 5, y)
  const before = await worked()
  await page.mouse.move(x + by[0], y + by[1], { steps: STEPS })
  const cost = ((await worked()) - before) / STEPS
  // Goes back to where it was grabbed before letting go, so that the drop shouldn't move the task
  // for the views measured later.
  await page.mouse.move(x, y)
  await page.mouse.up()
  return cost
}

/** The projects of a large contractor. */
export default async function projects(report: Report): Promise<void> {
  // Task 50 depends on 49, 43 and 10, while task 3 depends on 2 only, since numbers below 0 are
  // left out. So the tasks form one long chain with shortcuts.
  const chain = Array.from({ length: MANY }, (_, at) =>
    testTask(`${at}`, {
      start_date: day(at),
      due_date: day(at + (at % 9)),
      depends_on: [at - 1, at - 7, at - 40].filter(before => before >= 0).map(String),
    }),
  )
  const found = await timesOf(async () => criticalPath(chain))
  report(`The critical path of ${MANY} tasks`, usualAndLongest(found), 'under 50 ms')

  const app = await startApp()
  const { email, owner } = await newCompany(app.backend)
  // Tasks up to 2,000 go to 'p1', and the others to 'p2' up to 'p300': task 2001 goes to 'p209',
  // as 2001 % 299 is 207. Only the largest project has dependencies and subtasks. Its task 19
  // waits for 't16' and lies under 't10'.
  await fill(
    app.backend,
    `
    insert into app.projects (id, tenant_id, created_at, code, name, status, cost_center_id, budget_amount, start_date, end_date)
    select 'p' || n, '${owner}', now() - n * interval '1 hour', 'PRJ-' || lpad(n::text, 3, '0'), 'Project ' || n, 'active',
      'centre' || n, 100000, current_date - 100, current_date + 100
    from generate_series(1, ${PROJECTS}) as n;
    insert into public.project_tasks (
      id, tenant_id, created_at, project_id, title, status, progress, priority, assignee, start_date, due_date, depends_on, parent_id)
    select 't' || n, '${owner}', now() - n * interval '1 second', 'p' || project, 'Task ' || n,
      case when n % 5 = 0 then 'done' else 'open' end, n % 100, (array['urgent', 'high', 'normal', 'low'])[1 + n % 4],
      'Employee ' || n % 30, current_date - 100 + n % 190, current_date - 96 + n % 190,
      case when place > 10 then jsonb_build_array('t' || n - 3) else '[]' end,
      case when place % 10 = 9 then 't' || n - 9 end
    from (
      select n, case when n <= ${MANY} then 1 else 2 + n % ${PROJECTS - 1} end as project,
        case when n <= ${MANY} then n else 0 end as place
      from generate_series(1, ${TASKS}) as n) as task;
    insert into public.expenses (tenant_id, description, amount, date, cost_center_id)
    select '${owner}', 'Expense ' || n, 100, current_date - n % 3000, 'centre' || 1 + n % ${PROJECTS}
    from generate_series(1, 30000) as n;
    analyze;`,
  )
  const page = await app.open({ width: 1440 })
  await app.signIn(page, email, login.password)
  await page.getByTestId('sidebar').waitFor()
  await page.getByTestId('sidebar-section-navgrp_projects').click()
  const opened: number[] = []
  for (let run = 0; run < 6; run++) {
    opened.push(await until(page, 'sidebar-leaf-projects', '[data-testid=prj-row]'))
    // The last run stays on the list, because the project opened below is clicked there.
    if (run === 5) break
    await page.getByTestId('back-to-desktop').click()
    // Rows left from this run would end the next measurement at once.
    await page.getByTestId('prj-row').first().waitFor({ state: 'detached' })
  }
  opened.sort((a, b) => a - b)
  report(`${PROJECTS} projects with ${TASKS} tasks open`, usualAndLongest(opened), 'under 500 ms')
  const client = app.backend.client()
  // `login` supplies the password, and the email after it picks this company's own user.
  await client.auth.signInWithPassword({ ...login, email })
  const summed = await timesOf(async () => client.rpc('project_figures').throwOnError(), 8)
  report('  their figures are summed', usualAndLongest(summed))

  report(
    `A project of ${MANY} tasks opens`,
    milliseconds(await until(page, 'prj-row', '[data-testid=prj-task]')),
    'under 500 ms',
  )
  const views = {
    board: '[data-testid^=brd-card-]',
    gantt: '[data-testid^=gantt-row-]',
    calendar: '[data-testid^=cal-task-]',
    list: '[data-testid=prj-task]',
  }
  // How far each view is dragged, in pixels across and down. The list has no entry and so isn't
  // dragged.
  const drags: Partial<Record<string, [number, number]>> = { board: [400, 60], gantt: [300, 0], calendar: [300, 120] }
  for (const [view, shown] of Object.entries(views)) {
    const times: number[] = []
    for (let run = 0; run < 6; run++) {
      // Another tab is shown before every run, so that the view has to be drawn again and nothing
      // of it is found too early.
      await page.getByTestId('prj-tab-risks').click()
      await page.getByTestId('prj-risks').waitFor()
      times.push(await until(page, `prj-tab-${view}`, shown))
    }
    times.sort((a, b) => a - b)
    report(`  as ${view}`, usualAndLongest(times), 'under 500 ms')
    const by = drags[view]
    // In the gantt view the bar is dragged and not its row: 'gantt-row-' becomes 'gantt-bar-'. The
    // other selectors don't contain 'row' and stay as they are.
    if (by)
      report('    a step of a drag', milliseconds(await dragCost(page, shown.replace('row', 'bar'), by)), 'under 16 ms')
  }
  await app.close()
}
