/*
 * Measures in a real browser how the attendance views cope with large employers. One app serves
 * two companies made by `employer`: with 500 employees the month opens, is painted by `paint`, and
 * takes in and plans the punches of a terminal; with 2000 the live board opens again and again.
 * `until` times single clicks inside the page, while `paint` counts frames and waits for the
 * saving. The steps build on each other, as each leaves the page in the view that the next one
 * needs.
 */
import type { Page } from 'playwright-core'
import { type App, openTab, openView, startApp } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany } from './company/openCompany'
import { milliseconds, type Report, usualAndLongest } from './report'

/**
 * One every two minutes, so they span about 139 days from the first of January 2026, 200 for each
 * of the 500 employees.
 */
const PUNCHES = 100_000
/**
 * Rows count from 0, so this is the last of 500.
 */
const LAST = 499

/** A company of this size with a shift for everybody, and a month of attendance up to yesterday. */
async function employer(app: App, employees: number): Promise<Page> {
  const { email, owner } = await newCompany(app.backend)
  // The ids end in the owner's id because both companies share one database. Shifts are given on
  // three levels: day for the company, night for department D3 (employees 3, 23, 43 and so on),
  // and day for every tenth employee by name (1, 11, 21). Attendance covers Sunday to Thursday of
  // the last 30 days, as `dow` is 5 on Friday and 6 on Saturday. From 08:05 to 17:00 are 535
  // minutes.
  await fill(
    app.backend,
    `
    insert into app.employees (id, tenant_id, created_at, name, employee_code, department, salary)
    select 'e' || n || '-${owner}', '${owner}', now() - n * interval '1 hour', 'Employee ' || n, n, 'D' || n % 20, 5000
    from generate_series(1, ${employees}) as n;
    insert into public.work_shifts (id, tenant_id, name, start_time, end_time) values
      ('day-${owner}', '${owner}', 'Day', '08:00', '17:00'), ('night-${owner}', '${owner}', 'Night', '22:00', '06:00');
    insert into public.shift_assignments (tenant_id, scope, scope_id, employee_id, shift_id, from_date)
    select uuid '${owner}', 'company', null, null, 'day-${owner}', date '2026-01-01'
    union all select uuid '${owner}', 'department', 'D3', null, 'night-${owner}', date '2026-01-01'
    union all select uuid '${owner}', 'employee', null, 'e' || n || '-${owner}', 'day-${owner}', date '2026-01-01'
    from generate_series(1, ${employees}, 10) as n;
    insert into public.attendance (
      tenant_id, employee_id, date, status, check_in, check_out, worked_minutes, late_minutes, source)
    select '${owner}', 'e' || n || '-${owner}', day, 'present', day::date || 'T08:05:00', day::date || 'T17:00:00', 535,
      n % 9, 'manual'
    from generate_series(1, ${employees}) as n, generate_series(current_date - 30, current_date - 1, interval '1 day') as day
    where extract(dow from day) < 5;
    insert into public.att_devices (tenant_id, name) values ('${owner}', 'Gate');`,
  )
  const page = await app.open({ width: 1440 })
  await app.signIn(page, email, login.password)
  await page.getByTestId('gate-admin-btn').click()
  await page.getByTestId('gate-admin-password').fill(login.password)
  await page.keyboard.press('Enter')
  await openView(page, 'navgrp_hr', 'hr')
  return page
}

/** Milliseconds from a click until something is there. */
const until = (page: Page, testId: string, shown: string) =>
  page.getByTestId(testId).evaluate(async (button, shown) => {
    // The clock runs in the page, so the way between Playwright and the browser isn't counted.
    const started = performance.now()
    button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    // What is waited for must not be there before the click, or the loop ends at once. It has no
    // limit of its own.
    while (!document.querySelector(shown)) await new Promise(requestAnimationFrame)
    // A timer set after a frame callback runs once the browser has had its turn to draw, so
    // drawing counts too.
    await new Promise(drawn => setTimeout(drawn))
    return performance.now() - started
  }, shown)

/** What human resources do with the attendance of a large employer. */
export default async function attendance(report: Report): Promise<void> {
  const app = await startApp()

  const sheet = await employer(app, 500)
  await openTab(sheet, 'hr-workspace-tab-attendance')
  report('The month of 500 employees opens', milliseconds(await until(sheet, 'att-view-grid', '[data-row="0"]')))
  await paint(sheet, report)

  await sheet.getByTestId('att-view-devices').click()
  await sheet.getByTestId('dev-sec-import').click()
  const start = Date.UTC(2026, 0, 1)
  // Punch 0 is employee 1 at 00:00:00, punch 1 employee 2 at 00:02:00, and punch 500 employee 1
  // again at 16:40:00. The numbers match the `employee_code` that `employer` gives.
  const log = Array.from({ length: PUNCHES }, (_, at) => {
    const moment = new Date(start + at * 120_000).toISOString()
    return `${1 + (at % 500)}\t${moment.slice(0, 10)} ${moment.slice(11, 19)}`
  })
  await sheet.getByTestId('imp-file').setInputFiles({
    name: 'log.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from(log.join('\n')),
  })
  // The file has been read once the count shows, so reading it is no part of the time below.
  await sheet.getByTestId('imp-count').waitFor()
  // Whichever comes first ends the wait: an alert, an element right after a status, or the text
  // box showing its placeholder, which it does only while empty.
  const taken = await until(
    sheet,
    'imp-go',
    '[role=alert], [role=status] + *, [data-testid=imp-text]:placeholder-shown',
  )
  report(`${PUNCHES} punches of a terminal are taken in`, milliseconds(taken), 'under 20 s')
  await sheet.getByTestId('dev-sec-process').click()
  // January holds 31 * 720 = 22,320 of the punches.
  await sheet.getByTestId('proc-from').fill('2026-01-01')
  await sheet.getByTestId('proc-to').fill('2026-01-31')
  report('  those of a month are planned', milliseconds(await until(sheet, 'proc-preview', '[data-testid^=plan-]')))
  await sheet.close()

  const board = await employer(app, 2000)
  await openTab(board, 'hr-workspace-tab-shifts')
  await board.getByTestId('shifts-sec-live').waitFor()
  // This has to come before the loop, because only the first opening can show what the trend costs
  // the first time. It is reported last.
  const weeks = await until(board, 'shifts-sec-live', '[data-testid=lb-trend] [title]')
  const opened: number[] = []
  for (let run = 0; run < 8; run++) {
    await board.getByTestId('shifts-sec-month').click()
    // Were the old board still there, its rows would match at once and the time would be near
    // zero.
    await board.getByTestId('live-board').waitFor({ state: 'detached' })
    opened.push(await until(board, 'shifts-sec-live', '[data-testid^=lb-row-]'))
  }
  // Without a compare function, numbers are sorted as text, 100 before 20.
  opened.sort((a, b) => a - b)
  report('The live board of 2000 employees opens', usualAndLongest(opened), 'under 500 ms')
  report('  with its last 14 days, the first time', milliseconds(weeks), 'under 1500 ms')
  await app.close()
}

/** Draws the brush over some weeks of 34 employees, and waits until they are saved. */
async function paint(page: Page, report: Report): Promise<void> {
  // The mouse moves to places in the window and doesn't scroll, so all 34 rows must be in view at
  // once.
  await page.setViewportSize({ width: 1440, height: 1500 })
  await page.getByTestId('att-reason').fill('Bench')
  await page.getByTestId('brush-absent').click()
  // With all 500 drawn.
  while (!(await page.locator(`[data-row="${LAST}"]`).count())) {
    await page.mouse.wheel(0, 3000)
    await page.waitForTimeout(50)
  }
  await page.locator(`[data-row="${LAST}"]`).first().scrollIntoViewIfNeeded()
  const at = async (row: number, day: number) => {
    const box = await page.locator(`[data-row="${row}"][data-day="${day}"]`).boundingBox()
    if (!box) throw new Error('no such box')
    return [box.x + box.width / 2, box.y + box.height / 2] as const
  }
  // It goes on counting while the brush moves.
  const counting = page.evaluate(async () => {
    const frames: number[] = []
    let last = await new Promise(requestAnimationFrame)
    while (document.body.dataset.painting !== 'done') {
      const now = await new Promise(requestAnimationFrame)
      frames.push(now - last)
      last = now
    }
    return frames.sort((a, b) => a - b)
  })
  await page.mouse.move(...(await at(LAST, 0)))
  await page.mouse.down()
  // The brush goes to and fro like a plough. Odd row 499 ends at day 0, where even row 498 begins,
  // and that one ends at day 22, where 497 begins. So it changes rows straight down or up a
  // column, and crosses 22 days in 6 moves, three to four days each.
  for (let row = LAST; row > LAST - 34; row--) {
    const [from, to] = row % 2 ? [22, 0] : [0, 22]
    await page.mouse.move(...(await at(row, from)))
    // A quick hand passes several boxes in each frame.
    await page.mouse.move(...(await at(row, to)), { steps: 6 })
  }
  await page.evaluate(() => {
    document.body.dataset.painting = 'done'
  })
  report('  a frame while the brush moves', usualAndLongest(await counting), 'under 17 ms')

  const painted = await page.locator('[data-kind=absent]').count()
  // Starts watching before the button is let go, or a short saving could be over unseen. The time
  // runs from when the sign of saving appears until it is gone.
  const saved = page.evaluate(async () => {
    const shown = '[data-testid=att-saving]'
    while (!document.querySelector(shown)) await new Promise(requestAnimationFrame)
    const started = performance.now()
    while (document.querySelector(shown)) await new Promise(requestAnimationFrame)
    return performance.now() - started
  })
  await page.mouse.up()
  report(`  ${painted} changed days are saved`, milliseconds(await saved), 'under 2 s')
}
