import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { todayISO } from '../src/foundation/text/dates'
import { withoutMarks } from '../src/foundation/text/ltr'
import { type App, openView, press, startApp } from './app'

const weekend = { id: 'weekend', name: 'Weekend', start_time: '08:00', end_time: '17:00', work_days: [5, 6] }
const night = { id: 'night', name: 'Night', start_time: '22:00', end_time: '06:00' }
const ramadan = { name: 'Ramadan', date_from: '2027-02-08', date_to: '2027-03-09', shift_ids: ['weekend', 'night'] }

let app: App
let owner: Awaited<ReturnType<App['user']>>
let page: Page
beforeAll(async () => {
  app = await startApp()
  owner = await app.user('planner')
  const admin = await app.user('admin')
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: admin.id, company_id: owner.id, is_admin: true })
    .throwOnError()
  await owner.client
    .from('employees')
    .insert([
      { id: 'sami', name: 'Sami', department: 'Guards' },
      { id: 'huda', name: 'Huda', department: 'Office' },
    ])
    .throwOnError()
  await owner.client
    .from('work_shifts')
    .insert([weekend, { ...night, work_days: null }])
    .throwOnError()
  await owner.client.from('work_ramadan_periods').insert(ramadan).throwOnError()
  page = await app.openAs(admin.email)
  await openView(page, 'navgrp_hr', 'hr')
  await press(page, 'hr-workspace-tab-shifts')
})
afterAll(() => app?.close())

const field = (name: string) => page.getByTestId(name)
const openSection = (key: string) => press(page, `shifts-sec-${key}`)
async function save(form: string) {
  await field(`${form}-save`).click()
  await field(`${form}-save`).waitFor({ state: 'detached' })
}
/** The rows of a table, oldest first. */
async function stored(table: string) {
  const { data } = await owner.client.from(table).select().order('created_at').throwOnError()
  return data ?? []
}

test('what a form has no choice for stays as it was while somebody changes the rest', async () => {
  await openSection('shifts')
  await page.getByText('Weekend', { exact: true }).click()
  await field('shifts-f-start_time').fill('9 ص')
  await save('shifts')
  expect(await stored('work_shifts')).toContainEqual(
    expect.objectContaining({ ...weekend, start_time: '09:00', grace_minutes: 0 }),
  )
  await openSection('ramadan')
  await page.getByText('Ramadan', { exact: true }).click()
  await field('ramadan-f-notes').fill('Shorter')
  await save('ramadan')
  expect(await stored('work_ramadan_periods')).toMatchObject([{ ...ramadan, notes: 'Shorter' }])
})

test('one shift is set for everybody, and another for a department', async () => {
  await openSection('assign')
  await page.getByText('2 employees have no shift today: ').waitFor()
  await field('company-default-shift').selectOption('weekend')
  await field('company-default-apply').click()
  await field('no-shift-alert').waitFor({ state: 'detached' })
  expect(await field('company-default-name').innerText()).toBe('Weekend')

  await field('assign-new').click()
  await field('assign-f-scope').selectOption('department')
  await field('assign-f-department').selectOption('Guards')
  await field('assign-save').click()
  await page.getByText('Choose a shift or a rotation').waitFor()
  await field('assign-f-shift_id').selectOption('night')
  await save('assign')
  expect(await stored('shift_assignments')).toMatchObject([
    { scope: 'company', shift_id: 'weekend', employee_name: null },
    { scope: 'department', scope_id: 'Guards', shift_id: 'night', employee_id: null, employee_name: 'Guards' },
  ])
})

test('the first policy holds the law, and a change of it shows at once in what an hour is worth', async () => {
  await openSection('policy')
  const told = async () => withoutMarks(await field('policy-now').innerText()).replaceAll('\u00a0', ' ')
  expect(await told()).toContain('hourly 20.00 SAR, two overtime hours on a workday = 60.00 SAR (no saved policy yet')
  await field('policy-new').click()
  await save('policy')
  const [policy] = await stored('work_policies')
  expect(policy).toMatchObject({
    ...{ scope: 'company', scope_key: null, active: true, ot_enabled: true, bio_required: true, early_deduct: false },
    ...{ ot_rate_weekday: 1.5, ot_block_min: 15, ot_daily_cap_min: null, wage_days: 30, late_grace_min: null },
  })
  await field(`policy-edit-${policy.id}`).click()
  await field('policy-f-ot_rate_weekday').fill('2')
  await field('policy-f-wage_days').fill('19')
  await field('policy-save').click()
  await page.getByText('Wage days 20-31').waitFor()
  await field('policy-f-wage_days').fill('26')
  await save('policy')
  expect(await told()).toContain('salary ÷ 26 ÷ 8, overtime at 200% (art. 107).')
  expect(await told()).toContain('hourly 23.08 SAR, two overtime hours on a workday = 92.31 SAR.')
})

test('a remote day that was cancelled is granted anew in its own row', async () => {
  const grant = async () => {
    await field('remote-new').click()
    await field('remote-f-employee_id').fill('Sam')
    await page.getByRole('option', { name: 'Sami' }).click()
    await save('remote')
  }
  await openSection('remote')
  await grant()
  const [day] = await stored('work_remote_days')
  await field(`remote-del-${day.id}`).click()
  await field(`remote-delconfirm-${day.id}`).click()
  await field(`remote-edit-${day.id}`).waitFor({ state: 'detached' })
  expect(await stored('work_remote_days')).toEqual([{ ...day, status: 'cancelled' }])
  await grant()
  expect(await stored('work_remote_days')).toEqual([{ ...day, status: 'approved' }])
})

test('a cycle of work and rest is made of lines', async () => {
  await openSection('rotations')
  await field('rotations-new').click()
  await field('rotations-f-name').fill('Guards')
  for (const _ of [0, 1]) await field('rec-addline-steps').click()
  await field('rec-line-steps-0-days').fill('2')
  await field('rotations-save').click()
  await page.getByText('The cycle needs at least one work shift').waitFor()
  await field('rec-line-steps-0-shift_id').selectOption('night')
  await save('rotations')
  const steps = [
    { shift_id: 'night', days: 2 },
    { shift_id: null, days: 1 },
  ]
  expect(await stored('shift_rotations')).toMatchObject([{ name: 'Guards', steps, active: true }])
})

test('the daily sheet says which of two times it can’t read', async () => {
  await openSection('sheet')
  await field('in-huda').fill('8')
  await field('out-huda').fill('late')
  await field('save-huda').click()
  await page.getByText('Enter check-out like 5:00 PM').waitFor()
  await field('out-huda').fill('5')
  await field('save-huda').click()
  await field('sheet-row-huda').getByText('Saved').waitFor()
  expect(await stored('attendance')).toMatchObject([{ employee_id: 'huda', check_out: `${todayISO()}T17:00:00` }])
})

test('without a network a site is moved and widened on its map, for some employees', async () => {
  await page.route(/openstreetmap/, route => route.abort())
  await openSection('sites')
  await field('sites-new').click()
  await field('sites-f-name').fill('Gate')
  await field('sites-f-corners').fill('24.7, 46.6\n24.8, 46.6')
  await field('sites-f-link').fill('https://maps.test/@24.7136,46.6753,17z')
  expect(await field('sites-f-lng').inputValue()).toBe('46.6753')
  await field('sites-save').click()
  await page.getByText('A shape needs at least 3 corners').waitFor()
  await field('sites-f-corners').fill('')
  await save('sites')

  await field('zone-pick').selectOption({ label: 'Gate' })
  await field('zone-map').click({ position: { x: 300, y: 100 } })
  await field('zone-temp').fill('100')
  await field('zone-temp-until').fill('2099-12-31')
  await field('zone-emp-sami').check()
  await field('zone-save').click()
  await page.getByText('The temporary radius must exceed the normal radius (max 5000 m)').waitFor()
  await field('zone-temp').fill('400')
  await field('zone-save').click()
  await page.getByText('Zone rules saved').waitFor()
  expect(await field('zone-state').innerText()).toBe('Status: Temporarily expanded')

  const [gate] = await stored('work_sites')
  expect(gate).toMatchObject({ radius_m: 150, temp_radius_m: 400, temp_until: '2099-12-31', employee_ids: ['sami'] })
  expect(gate.lat).toBeGreaterThan(24.7136)
  expect(gate.lat).toBeLessThan(24.72)

  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 21.4858112, longitude: 39.1925 })
  await field('sites-my-name').fill('Jeddah')
  await field('sites-my-add').click()
  await page.getByText('Current location added').waitFor()
  expect((await stored('work_sites'))[1]).toMatchObject({ name: 'Jeddah', lat: 21.485811, lng: 39.1925, radius_m: 150 })
})

test('nobody without human resources, and no neighbour, sees or moves a site', async () => {
  const [clerk, neighbour] = [await app.user('clerk'), await app.user('neighbour')]
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: clerk.id, company_id: owner.id, permissions: { ver: 2, views: ['sales'] } })
    .throwOnError()
  const [gate] = await stored('work_sites')
  for (const { client } of [clerk, neighbour]) {
    const { data } = await client.from('work_sites').select()
    expect(data).toEqual([])
    const moved = await client.from('work_sites').update({ lat: 0 }).eq('id', gate.id).select()
    expect(moved.data ?? []).toEqual([])
  }
  const added = await clerk.client.from('work_sites').insert({ name: 'Home', lat: 24, lng: 46 })
  expect(added.error?.code).toBe('42501')
  expect((await stored('work_sites'))[0]).toEqual(gate)
})
