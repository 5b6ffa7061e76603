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
  await openTab(page, 'hr-workspace-tab-mobile')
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

test('a colleague’s changes stay, and whoever asked for a stop is offered no decision on it', async () => {
  const { client, id } = await app.user('head')
  const hire = async (name: string, views: string[] = []) => {
    const hired = client.from('employees').insert({ name, employee_code: name, permissions: { ver: 2, views } })
    return (await hired.select('id').single().throwOnError()).data.id as string
  }
  const [huda, omar] = [await hire('Huda'), await hire('Omar')]
  const views = ['hr', 'mobile_devices', 'mobile_stop_approve']
  const staff_id = await hire('Hind', views)
  const hind = await app.user('hind')
  const login = { user_id: hind.id, company_id: id, staff_id, permissions: { ver: 2, views } }
  await app.backend.client(app.backend.serviceKey).from('staff_logins').insert(login).throwOnError()
  const stop = { p_type: 'other', p_reason: 'Lost its owner' }
  await hind.client.rpc('device_stop_request', { ...stop, p_employee_id: huda }).throwOnError()
  await client.rpc('device_stop_request', { ...stop, p_employee_id: omar }).throwOnError()

  const page = await app.openAs(hind.email)
  await openView(page, 'navgrp_hr', 'hr')
  await openTab(page, 'hr-workspace-tab-mobile')
  await page.getByTestId(`mob-approve-${omar}`).waitFor({ state: 'attached' })
  expect(await page.getByTestId(`mob-approve-${huda}`).count()).toBe(0)

  await openTab(page, 'mob-sub-sup')
  await press(page, `mob-sup-edit-${omar}`)
  // The owner is quicker: one supervisor is the same, the other one isn't hers to remove.
  const supervisors = [huda, staff_id].map(supervisor_id => ({ employee_id: omar, supervisor_id }))
  await client.from('mobile_supervisors').insert(supervisors).throwOnError()
  await client.from('mobile_broadcasters').insert({ employee_id: omar, scope: 'dept' }).throwOnError()
  await page.getByTestId('mob-sup-add').fill('Huda')
  await page.getByRole('option', { name: 'Huda' }).click()
  await page.getByTestId('mob-cast').selectOption('all')
  await page.getByTestId('mob-sup-save').click()
  await page.getByTestId('mob-sup-save').waitFor({ state: 'detached' })
  const { data: kept } = await client.from('mobile_supervisors').select('supervisor_id').throwOnError()
  expect(kept).toHaveLength(2)
  expect((await client.from('mobile_broadcasters').select('scope')).data).toEqual([{ scope: 'all' }])
})
