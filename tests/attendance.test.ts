/*
 * Drives the attendance screens in a browser page and compares what they show with what the
 * database then holds. One started app serves all the tests, and office gives each test a company
 * of its own, with Huda's page already at the HR view. The tests act through that page, while the
 * owner's client and the service client prepare rows or play the colleague who changes something
 * behind it. Results are read back through days, mostly by polling, since a click returns before
 * its save has ended. The two dates are set anew before each test and are used both for rows and
 * for test ids.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { addDays, todayISO } from '../src/foundation/text/dates'
import { type App, openTab, openView, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
// When startApp fails, app is still undefined here, and the optional call keeps a second error
// from hiding the first.
afterAll(() => app?.close())

let today: string
let yesterday: string
// Midnight can come between two tests, or into one, which then begins anew.
beforeEach(() => {
  today = todayISO()
  yesterday = addDays(-1)
})

/** A company of three, with Huda at her own screen, who manages the attendance of the others. */
async function office(name: string) {
  // Both users are made from the name, so two tests must not pass the same one.
  const owner = await app.user(name)
  const login = await app.user(`${name}.huda`)
  // Returns the id that the database gave, which the test ids of the rows are built from. A
  // refused insert throws here instead of handing on an undefined id.
  async function hire(employee: object): Promise<string> {
    const { data } = await owner.client.from('employees').insert(employee).select('id').single().throwOnError()
    return data?.id
  }
  // The code matters later: pasted lines and the punches of a terminal name Sara by '7'.
  const sara = await hire({ name: 'Sara', employee_code: '7' })
  // Branches and departments to choose from fill the bar above a sheet.
  await owner.client.from('branches').insert({ name: 'Jeddah' }).throwOnError()
  const omar = await hire({ name: 'Omar', department: 'Warehouse' })
  const huda = await hire({ name: 'Huda' })
  // The service key passes over row level security, so rows written with this client must name
  // their company themselves, as company_id here and as tenant_id in the tests.
  const server = app.backend.client(app.backend.serviceKey)
  // Ties Huda's login to her employee row and to the HR view. It has to be there before her page
  // is opened, or she would sign in without a company to work for.
  await server
    .from('staff_logins')
    .insert({ user_id: login.id, company_id: owner.id, staff_id: huda, permissions: { ver: 2, views: ['hr'] } })
    .throwOnError()
  const page = await app.openAs(login.email)
  await openView(page, 'navgrp_hr', 'hr')
  // Turns each row into one string, such as '2026-05-13 present 08:00 17:00'. The slice takes the
  // characters 11 to 15 of '2026-05-13T08:00:00', which is '08:00'. Missing times are filtered
  // out, so an absence reads '2026-05-04 absent'.
  const days = async () =>
    (await owner.client.from('attendance').select().order('date').throwOnError()).data?.map(
      ({ date, status, check_in, check_out }) =>
        [date, status, check_in?.slice(11, 16), check_out?.slice(11, 16)].filter(Boolean).join(' '),
    )
  return { owner, server, sara, omar, huda, page, days }
}

/**
 * A text may stand in several places at once, and without first() Playwright refuses to wait for
 * more than one match.
 */
const toast = (page: Page, text: string) => page.getByText(text).first().waitFor()

test('days are typed, and one that a colleague changed meanwhile stays as it is', async () => {
  const { server, sara, huda, page, days } = await office('sheet')
  await openTab(page, 'hr-workspace-tab-attendance')
  await page.getByTestId(`in-${sara}`).fill('8')
  // To confirm the others by their shifts would lose it unasked.
  const asked = page.waitForEvent('dialog')
  // The click must not be awaited yet: an open dialog holds the page until it is answered, so the
  // click ends only after the dismissal below.
  const pressed = page.getByTestId('confirm-all').click()
  await (await asked).dismiss()
  await pressed
  expect(await page.getByTestId('confirm-all-go').isVisible()).toBe(false)
  await page.getByTestId(`out-${sara}`).fill('5')
  // Enter saves the row. The bare numbers become 08:00 and 17:00, so a 5 as check-out is taken for
  // the afternoon. That 08:00 is saved also shows that the dismissed question left the typed 8 in
  // its field.
  await page.getByTestId(`out-${sara}`).press('Enter')
  await expect.poll(days).toEqual([`${today} present 08:00 17:00`])

  await page.getByTestId(`absent-${sara}`).isEnabled()
  // Nobody records his own.
  expect(await page.getByTestId(`absent-${huda}`).count()).toBe(0)
  expect(await page.getByTestId('att-own').textContent()).toContain('recorded by a colleague')
  // Written behind the page, which still shows 08:00. The next click therefore starts from an
  // outdated day and has to be refused, with the 09:30 kept.
  await server
    .from('attendance')
    .update({ check_in: `${today}T09:30:00` })
    .eq('employee_id', sara)
    .throwOnError()
  await page.getByTestId(`absent-${sara}`).click()
  await toast(page, 'Somebody changed this since it was shown')
  expect(await days()).toEqual([`${today} present 09:30 17:00`])
  // After the refusal the field shows the colleague's time, so the next change starts from the day
  // as it is stored.
  expect(await page.getByTestId(`in-${sara}`).inputValue()).toBe('9:30 AM')

  // Yesterday can be recorded late, and changes only for a reason.
  await page.getByTestId('att-yesterday').click()
  // The first entry for a past day needs no reason. Changing that entry to an absence does, and it
  // goes through only once att-reason is filled.
  await page.getByTestId(`leave-${sara}`).click()
  // Today's row is in the list as well, so this looks for one entry among several.
  await expect.poll(days).toContain(`${yesterday} leave`)
  await page.getByTestId(`absent-${sara}`).click()
  await toast(page, 'Write a reason for editing a past day first.')
  await page.getByTestId('att-reason').fill('Never asked')
  await page.getByTestId(`absent-${sara}`).click()
  await expect.poll(days).toContain(`${yesterday} absent`)

  // Pressed again, it asks whether the day is to be recorded at all.
  await page.getByTestId(`absent-${sara}`).click()
  await page.getByTestId('empty-day-save').click()
  // Saving the empty day removes its row altogether, and today's is untouched.
  await expect.poll(days).toEqual([`${today} present 09:30 17:00`])
  await page.getByTestId('att-today').click()
  // With both times cleared, Enter leads to the same question as pressing a status twice, and its
  // answer deletes today's row.
  await page.getByTestId(`out-${sara}`).fill('')
  await page.getByTestId(`in-${sara}`).fill('')
  await page.getByTestId(`in-${sara}`).press('Enter')
  await page.getByTestId('empty-day-save').click()
  await expect.poll(days).toEqual([])
  // Nobody was there or stayed away on a day that is still to come.
  await page.getByTestId('att-next').click()
  await page.getByTestId(`absent-${sara}`).click()
  await toast(page, 'This day is still to come')
  await page.getByTestId(`leave-${sara}`).click()
  // The list holds the leave alone, which shows that the refused absence wrote nothing.
  await expect.poll(days).toEqual([`${addDays(1)} leave`])

  // Marked present twice, a day is still one whose times nobody typed.
  await page.getByTestId('att-prev').click()
  const present = page.getByTestId(`present-${sara}`)
  // Reads the raw rows, because days leaves out filled_in and edited_at.
  const read = async () => (await server.from('attendance').select().eq('date', today).throwOnError()).data
  await present.click()
  // Waiting for the row here keeps the two presses apart: the first creates it with edited_at
  // still null, the second changes it.
  await expect.poll(read).toMatchObject([{ filled_in: true, edited_at: null }])
  await present.click()
  // A time in edited_at proves that the second press reached the database, while filled_in stays
  // true because no time was typed.
  await expect.poll(read).toMatchObject([{ filled_in: true, edited_at: expect.any(String) }])
})

test('days that were recorded before their shift was entered are counted anew at once, with their times', async () => {
  const { owner, server, sara, omar, page, days } = await office('ramadan')
  // All seven weekdays are work days, so yesterday is one of them whenever the test runs.
  const shift = {
    id: 'ramadan',
    name: 'Ramadan',
    start_time: '10:00',
    end_time: '16:00',
    work_days: [0, 1, 2, 3, 4, 5, 6],
  }
  await owner.client.from('work_shifts').insert(shift).throwOnError()
  const assigned = { scope: 'company', shift_id: shift.id, from_date: '2026-01-01' }
  await owner.client.from('shift_assignments').insert(assigned).throwOnError()
  // 125 minutes is 10:05 counted from 08:00. Counted from the shift's start at 10:00, the same
  // check-in is 5 minutes late, which is the result expected below.
  const row = { tenant_id: owner.id, employee_id: sara, date: yesterday, status: 'present', late_minutes: 125 }
  const times = { check_in: `${yesterday}T10:05:00`, check_out: `${yesterday}T16:00:00` }
  // Nobody knows when Omar went, and no shift says it.
  const open = { ...row, employee_id: omar, late_minutes: 0, check_in: `${yesterday}T10:30:00`, check_out: null }
  await server
    .from('attendance')
    .insert([{ ...row, ...times }, open])
    .throwOnError()

  await openTab(page, 'hr-workspace-tab-attendance')
  await page.getByTestId('att-yesterday').click()
  // Sara's day has both times and is offered for a recount, while Omar's is reported as open.
  await page.getByTestId(`calc-${sara}`).getByText('Save the day again').waitFor()
  expect(await page.getByTestId(`calc-${omar}`).innerText()).toMatch(/^No check-out/)
  expect(await page.getByTestId('att-open').innerText()).toBe('No check-out: 1')
  // Opens a summary first. Nothing is typed in the sheet, so no dialog comes in between, and the
  // recounts must be listed before they are confirmed.
  await page.getByTestId('confirm-all').click()
  await page.getByTestId('confirm-recounts').waitFor()
  await page.getByTestId('confirm-all-go').click()
  const late = async () =>
    (await owner.client.from('attendance').select('late_minutes').order('check_in').throwOnError()).data
  // Ordered by check-in, Sara's 10:05 comes before Omar's 10:30. His minutes stay at 0, although
  // he came half an hour after the shift began, because an open day isn't counted anew.
  await expect.poll(late).toEqual([{ late_minutes: 5 }, { late_minutes: 0 }])
  expect(await days()).toEqual([`${yesterday} present 10:05 16:00`, `${yesterday} present 10:30`])
})

test('a stroke over a month is saved as one, and names whose day somebody changed before the button was released', async () => {
  const { owner, server, sara, omar, page } = await office('grid')
  await openTab(page, 'hr-workspace-tab-attendance')
  // On a phone, where a month is wider than the screen, it opens at today.
  await page.setViewportSize({ width: 390, height: 800 })
  await openTab(page, 'att-view-grid')
  // The box is measured from the edge of the viewport, so these bounds place today's column on the
  // screen of 390 pixels without scrolling by the test.
  const column = await page.getByTestId(`col-${today}`).boundingBox()
  expect(column?.x).toBeGreaterThan(100)
  expect(column?.x).toBeLessThan(370)
  await page.setViewportSize({ width: 1280, height: 800 })
  await page.getByTestId('brush-leave').click()
  const cell = (id: string) => page.getByTestId(`cell-${id}-${today}`)
  // The grid must have loaded before the row below is inserted, or it would already know Omar's
  // day and there would be no conflict.
  await cell(omar).waitFor()
  await server
    .from('attendance')
    .insert([{ tenant_id: owner.id, employee_id: omar, date: today, status: 'present', check_in: `${today}T07:00:00` }])
    .throwOnError()

  // The stroke is made by hand, from Omar's cell to Sara's in the same column, so that the test
  // can look at the state between press and release.
  await cell(omar).hover()
  await page.mouse.down()
  await cell(sara).hover()
  await expect.poll(() => cell(sara).getAttribute('data-kind')).toBe('leave')
  // The cells are already painted as leave, yet the one row in the database is the colleague's:
  // nothing is saved before the button is released.
  expect((await owner.client.from('attendance').select('id').throwOnError()).data).toHaveLength(1)
  await page.mouse.up()
  // The slice leaves month and day, so '2026-05-13' is looked for as '05-13' after Omar's name.
  await expect.poll(() => page.getByTestId('att-left').innerText()).toMatch(new RegExp(`Omar\\W+${today.slice(5)}`))
  // Omar's cell falls back to what the colleague recorded, although the stroke had passed over it.
  expect(await cell(omar).getAttribute('data-kind')).toBe('present')
  // Quicker than the server: the second press changes what the first one is just saving.
  await page.getByTestId('brush-absent').click()
  await cell(sara).click()
  await page.getByTestId('brush-present').click()
  await cell(sara).click()
  await cell(omar).click()
  const statusOf = async (id: string) =>
    (await owner.client.from('attendance').select('status, check_in').eq('employee_id', id).throwOnError()).data
  // The later brush wins, and a day painted as present gets 08:00 as its check-in.
  await expect.poll(() => statusOf(sara)).toEqual([{ status: 'present', check_in: `${today}T08:00:00` }])
  // Now that the grid knows Omar's row, the brush may change it, and 08:00 replaces the
  // colleague's 07:00.
  await expect.poll(() => statusOf(omar)).toEqual([{ status: 'present', check_in: `${today}T08:00:00` }])
})

test('pasted days of namesakes are told apart by their codes, and one line tells the order of day and month of all', async () => {
  const { owner, sara, page, days } = await office('pasted')
  await owner.client.from('employees').insert({ name: 'Sara', employee_code: '8' }).throwOnError()
  await openTab(page, 'hr-workspace-tab-attendance')
  expect(await page.getByTestId(`att-row-${sara}`).innerText()).toMatch(/^Sara\s+#7/)
  await page.getByTestId('att-view-import').click()
  // The columns are name or code, date, check-in, check-out and status. There is no month 13, so
  // 5/13 must be month before day, and that settles 5/4 as 4 May. The first line gives a bare name
  // that two employees share, so it can't be assigned.
  const lines = ['Sara\t5/13/2026\t08:00', '7\t5/13/2026\t08:00:00\t17:00:59', '7\t5/4/2026\t\t\tabsent']
  await page.getByTestId('import-text').fill(lines.join('\n'))
  await page.getByText('Several employees have this name: use the code').waitFor()
  expect(await page.getByTestId('import-days').innerText()).toMatch('2026-05-04')
  expect(await page.getByTestId('import-row-2').innerText()).toMatch(/Sara\s+#7/)
  await page.getByTestId('import-go').click()
  // Two of the three lines are saved. The seconds of 17:00:59 don't show, because days cuts the
  // times to minutes.
  await expect.poll(days).toEqual(['2026-05-04 absent', '2026-05-13 present 08:00 17:00'])
  const { data } = await owner.client.from('attendance').select('employee_id').throwOnError()
  // Both days belong to the Sara with code 7, and her namesake got none.
  expect(data).toEqual([{ employee_id: sara }, { employee_id: sara }])
  await expect.poll(() => page.getByTestId('import-text').inputValue()).toBe('')

  await openTab(page, 'hr-workspace-tab-shifts')
  await openTab(page, 'shifts-sec-policy')
  await press(page, 'policy-new')
  // The field for a policy's target faces the same namesakes and has to show the code beside the
  // name.
  await page.getByTestId('policy-f-_target').fill('Sara')
  await page.getByRole('option', { name: /Sara \(7\)/ }).waitFor()
})

test('what a terminal sends by itself becomes a day once somebody saw it, and its check-out joins later', async () => {
  const { sara, page, days } = await office('terminal')
  await openTab(page, 'hr-workspace-tab-attendance')
  await page.getByTestId('att-view-devices').click()
  await page.getByTestId('dev-new').click()
  await page.getByTestId('dev-name').fill('Gate')
  await page.getByTestId('dev-connector').selectOption('http_push')
  await page.getByTestId('dev-add').click()
  await page.getByTestId(/^dev-token-/).click()
  // The key is read from the page, as somebody would who sets up the terminal.
  const p_token = await page.getByTestId('dev-token-value').innerText()
  await page.getByRole('button', { name: 'Copied' }).click()
  // Another one would silence the terminal, so it asks first.
  await page.getByRole('button', { name: 'New key' }).first().click()
  await page.getByText('The present key stops working at once').waitFor()
  // Escape leaves the question without a new key. The pushes below, which still use the first one,
  // would otherwise be refused.
  await page.keyboard.press('Escape')

  // Calls the endpoint as a device would, with the public key and the terminal's own key but no
  // signed-in user. The times are in UTC and appear three hours later in the sheet: 05:01 becomes
  // 08:01.
  const push = async (time: string, key = p_token) => {
    const { status } = await fetch(`${app.backend.url}/rest/v1/rpc/att_ingest`, {
      method: 'POST',
      headers: { apikey: app.backend.anonKey, 'content-type': 'application/json' },
      body: JSON.stringify({ p_token: key, p_punches: [{ user: '7', at: `${yesterday}T${time}Z` }] }),
    })
    return status
  }
  // The plan has to show Sara's day before it is applied, since apply records what the preview
  // found.
  const record = async () => {
    await page.getByTestId('proc-from').fill(yesterday)
    await page.getByTestId('proc-preview').click()
    await page.getByTestId(`plan-${sara}-${yesterday}`).waitFor()
    await page.getByTestId('proc-apply').click()
    await toast(page, '1 day recorded')
  }
  // Both calls send the same punch, so the key alone decides between 401 and 200.
  expect(await push('05:01:00', 'guessed')).toBe(401)
  expect(await push('05:01:00')).toBe(200)
  await page.getByTestId('dev-sec-process').click()
  await record()
  expect(await days()).toEqual([`${yesterday} present 08:01`])

  expect(await push('14:05:00')).toBe(200)
  // The first message must be gone, or the second record would take it for its own and go on too
  // early.
  await page.getByText('1 day recorded').waitFor({ state: 'detached' })
  await record()
  // Still one row: the punch of 14:05 UTC completes the day that was already recorded.
  expect(await days()).toEqual([`${yesterday} present 08:01 17:05`])
})

test('the number of somebody who left goes to whoever has it now, and one that was linked wrongly goes on', async () => {
  const { owner, server, sara, omar, page, days } = await office('numbers')
  const insert = async (table: string, row: object): Promise<string> =>
    (await owner.client.from(table).insert(row).select('id').single().throwOnError()).data?.id
  const gate = await insert('att_devices', { name: 'Gate' })
  const left = await insert('employees', { name: 'Left', active: false })
  // Number 9 is linked to an employee who is no longer active, with no date from which the link
  // holds.
  await server
    .from('att_device_users')
    .insert({ tenant_id: owner.id, device_id: gate, device_user_id: '9', employee_id: left })
    .throwOnError()
  const punches = ['7', '9'].map(user => ({ user, at: `${yesterday}T05:01:00Z` }))
  await owner.client.rpc('att_import_punches', { p_device: gate, p_punches: punches }).throwOnError()

  await openTab(page, 'hr-workspace-tab-attendance')
  await page.getByTestId('att-view-devices').click()
  // Ends at the exceptions, where the fields for correcting a number's holder are.
  const record = async (id: string) => {
    await page.getByTestId('dev-sec-process').click()
    await page.getByTestId('proc-from').fill(yesterday)
    await page.getByTestId('proc-preview').click()
    await page.getByTestId(`plan-${id}-${yesterday}`).waitFor()
    await page.getByTestId('proc-apply').click()
    await toast(page, '1 day recorded')
    await page.getByTestId('dev-sec-exceptions').click()
  }
  // 7 is the code of Sara, whom nobody asked.
  await record(sara)
  // Both numbers were punched, but 9 still belongs to somebody inactive and brings no day.
  expect(await days()).toEqual([`${yesterday} present 08:01`])
  await page.getByTestId('linked-7').fill('Omar')
  await page.getByRole('option', { name: 'Omar' }).click()
  await page.getByTestId('holder-since').fill(yesterday)
  await page.getByTestId('holder-save').click()
  await toast(page, '1 day of somebody else taken away')
  // Sara's day is gone and Omar has none yet: changing the holder takes days away but records no
  // new ones.
  expect(await days()).toEqual([])

  await page.getByTestId('map-9').fill('Sara')
  await page.getByRole('option', { name: 'Sara' }).click()
  await page.getByTestId('holder-since').fill(yesterday)
  await page.getByTestId('holder-save').click()
  await toast(page, 'Sara: number 9')
  const { data } = await owner.client
    .from('att_device_users')
    .select('employee_id')
    .order('device_user_id')
    .order('from_date', { nullsFirst: true })
    .throwOnError()
  // Sorted by number and then by date: 7 belongs to Omar, 9 first to the one who left and then to
  // Sara. The older link is kept beside the new one. Sara has no row for 7, because that match
  // came from her code.
  expect(data).toEqual([omar, left, sara].map(employee_id => ({ employee_id })))
})

test('somebody checks in only where a site is open to him', async () => {
  const { owner, huda, page, days } = await office('site')
  const site = { name: 'Yard', lat: 24.7, lng: 46.7, radius_m: 150 }
  // No employee of the company has the id 'another', so the site exists but is closed to Huda.
  const { data } = await owner.client
    .from('work_sites')
    .insert({ ...site, employee_ids: ['another'] })
    .select('id')
    .single()
    .throwOnError()
  const device = page.context()
  await device.grantPermissions(['geolocation'])
  await device.setGeolocation({ latitude: 24.7, longitude: 46.7 })
  await openTab(page, 'hr-workspace-tab-shifts')
  await page.getByTestId('punch-in').click()
  await toast(page, 'No work site is open to you today.')

  await owner.client
    .from('work_sites')
    .update({ employee_ids: [huda] })
    .eq('id', data?.id)
    .throwOnError()
  await page.reload()
  await page.getByTestId('sidebar-section-navgrp_hr').waitFor()
  await openView(page, 'navgrp_hr', 'hr')
  await openTab(page, 'hr-workspace-tab-shifts')
  // A hundredth of a degree of latitude is about 1.1 km, far beyond the radius of 150 m.
  await device.setGeolocation({ latitude: 24.71, longitude: 46.7 })
  await page.getByTestId('punch-in').click()
  await toast(page, 'You are outside the work site')
  expect(await days()).toEqual([])

  // 0.0005 degrees is about 56 m, well within the radius, so what is refused next is refused for
  // the missing check-in and not for the place.
  await device.setGeolocation({ latitude: 24.7005, longitude: 46.7 })
  await page.getByTestId('punch-out').click()
  await toast(page, 'Check in first.')
  await page.getByTestId('punch-in').click()
  await toast(page, 'Checked in at')
  // The time of the check-in is that of the running clock, so only day and status are compared.
  expect(await days()).toEqual([expect.stringContaining(`${today} present`)])
})
