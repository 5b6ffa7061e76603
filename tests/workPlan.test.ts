import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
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
async function stored(table: 'work_shifts' | 'shift_assignments' | 'work_sites' | 'work_ramadan_periods') {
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
  await page.getByText('2 employee(s) have no shift today: ').waitFor()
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
