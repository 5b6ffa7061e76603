import { afterAll, beforeAll, expect, test } from 'vitest'
import { makeDeviceKey, signedCall } from '../src/mobile/deviceKey'
import { type App, openTab, openView, PASSWORD, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app.close())

test('the office binds a phone by a code, and unbinds it when it is lost', async () => {
  const { email, client } = await app.user('office')
  const page = await app.openAs(email)
  const { data: employee } = await client
    .from('employees')
    .insert({ name: 'Huda', employee_code: 'E-7', phone: '0501234567' })
    .select('id')
    .single()
    .throwOnError()
  await openView(page, 'navgrp_hr', 'hr')
  // Who was added this very second is there when the list is opened again.
  const isListed = async () => {
    await openTab(page, 'hr-workspace-tab-list')
    await openTab(page, 'hr-workspace-tab-mobile')
    return page.getByTestId(`mob-gen-${employee.id}`).count()
  }
  await expect.poll(isListed, { timeout: 10_000 }).toBe(1)
  await press(page, `mob-gen-${employee.id}`)
  const p_code = await page.getByTestId('mob-code').innerText()
  expect(p_code).toMatch(/^\d{4} \d{4}$/)

  const { privateKey, publicKeyB64 } = await makeDeviceKey()
  const phone = { p_employee_code: 'E-7', p_code, p_device_key: publicKeyB64, p_label: 'Galaxy' }
  const { data: bound } = await app.backend.client().rpc('device_redeem_code', phone).throwOnError()
  const home = async () => {
    const call = await signedCall({ deviceId: bound.device_id, name: '', privateKey }, 'home')
    return (await app.backend.client().functions.invoke('mobile-api', { body: call })).data
  }
  expect(await home()).toMatchObject({ ok: true, name: 'Huda' })

  await page.keyboard.press('Escape')
  await press(page, `mob-revoke-${employee.id}`)
  await page.getByTestId('mob-reason').fill('Lost on the way')
  await page.getByTestId('mob-reason-ok').click()
  await page.getByTestId(`mob-gen-${employee.id}`).waitFor()
  expect(await home()).toEqual({ ok: false, error: 'unauthorized' })
})

test('somebody with a login binds his own phone once he gives his password', async () => {
  const { client, id } = await app.user('owner')
  const { data: employee } = await client
    .from('employees')
    .insert({ name: 'Omar', employee_code: 'E-8' })
    .select('id')
    .single()
    .throwOnError()
  const staff = await app.user('omar')
  await app.backend.db.query('insert into public.staff_logins (user_id, company_id, staff_id) values ($1, $2, $3)', [
    ...[staff.id, id, employee.id],
  ])
  const page = await app.openAs(staff.email)
  await page.getByTestId('sidebar-leaf-requests').click()
  await openTab(page, 'req-tab-myapp')
  await page.getByTestId('myapp-pw').fill('not my password')
  await page.getByTestId('myapp-request').click()
  await page.getByText('Wrong password.').waitFor()
  await page.getByTestId('myapp-pw').fill(PASSWORD)
  await page.getByTestId('myapp-request').click()
  expect(await page.getByTestId('myapp-code').innerText()).toMatch(/^\d{4} \d{4}$/)
})
