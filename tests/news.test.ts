import { readFile } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app'

const DOT = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
)

let app: App
let email: string
let owner: Awaited<ReturnType<App['user']>>
beforeAll(async () => {
  app = await startApp()
  owner = await app.user('owner')
  const manager = await app.user('manager')
  email = manager.email
  await owner.client
    .from('employees')
    .insert([
      { id: 'sara', name: 'سارة', employee_code: 'EMP-1', phone: '0501234567' },
      { id: 'omar', name: 'Omar' },
    ])
    .throwOnError()
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: manager.id, company_id: owner.id, staff_id: 'sara', is_admin: true })
    .throwOnError()
})
afterAll(() => app?.close())

test('the files of an announcement open for colleagues, and go once it is deleted, not before', async () => {
  const page = await app.openAs(email)
  const files = async () => {
    const { rows } = await app.backend.db.query<{ name: string }>('select name from storage.objects')
    return rows.map(({ name }) => name.split('/')[1])
  }
  await page.getByTestId('ann-new').click()
  await page.getByTestId('ann-title').fill('Working hours')
  const picture = { name: 'خطة.png', mimeType: 'image/png', buffer: DOT }
  await page.getByTestId('ann-files').setInputFiles([{ ...picture, mimeType: 'text/html' }])
  await page.getByTestId('ann-error').waitFor()
  await page.getByTestId('ann-files').setInputFiles([picture])
  await page.getByTestId('ann-save').click()

  await page.getByText('Working hours').last().click()
  await page.getByTestId(/^att-/).click()
  await page.waitForFunction(() => document.querySelector<HTMLImageElement>('[data-testid=doc-image]')?.naturalWidth)
  await page.keyboard.press('Escape')

  await page.route('**/rest/v1/announcements?*', route => route.abort())
  await page.getByTestId(/^ann-delete-/).click()
  await page.getByTestId(/^ann-delete-.*-sure$/).click()
  await page.getByRole('alert').first().waitFor()
  expect(await files()).toEqual(['decisions'])
  await page.unroute('**/rest/v1/announcements?*')
  await page.getByTestId(/^ann-delete-.*-sure$/).click()
  await page.getByTestId(/^ann-preview-/).waitFor({ state: 'detached' })
  await expect.poll(files).toEqual([])
})

test('a spreadsheet says what it will change, and a greeting card leaves as a picture', async () => {
  const page = await app.openAs(email)
  await page.getByTestId('dir-open').click()
  await page.getByTestId('dir-import').click()
  const rows = ['id,الاسم,Mobile', 'EMP-١,سارة,0559999999', ',Omar,', ',New,0551111111', ',Bad,12']
  await page
    .getByTestId('dir-imp-file')
    .setInputFiles([{ name: 'people.csv', mimeType: 'text/csv', buffer: Buffer.from(rows.join('\n')) }])
  const counts = ['updated', 'unchanged', 'new', 'error'].map(kind => page.getByTestId(`dir-imp-${kind}`).textContent())
  expect(await Promise.all(counts)).toEqual(['1', '1', '1', '1'])
  await page.getByTestId('dir-imp-create').check()
  await page.getByTestId('dir-imp-confirm').click()
  await page.getByTestId('dir-imp-confirm').waitFor({ state: 'detached' })
  const { data } = await owner.client.from('employees').select('name, phone').order('name').throwOnError()
  expect(data).toEqual([
    { name: 'New', phone: '0551111111' },
    { name: 'Omar', phone: null },
    { name: 'سارة', phone: '0559999999' },
  ])
  await page.getByTestId('modal-close').click()

  await page.getByTestId('ms-templates').click()
  await page.getByTestId('tpl-birthday').click()
  await page.getByTestId('tpl-use').click()
  await page.getByTestId('tpl-name').fill('سارة')
  await page.getByTestId('tpl-save').click()
  await page.getByTestId(/^ms-open-/).click()
  await page.getByTestId('ms-large').waitFor()
  const [download] = await Promise.all([page.waitForEvent('download'), page.getByTestId('ms-download').click()])
  const picture = await readFile(await download.path())
  expect([picture.readUInt32BE(16), picture.readUInt32BE(20)]).toEqual([1280, 800])
})

test('an announcement that isn’t on the wall is found below it, and put back', async () => {
  const dated = { starts_on: '2127-01-01' }
  const { data: typo } = await owner.client
    .from('announcements')
    .insert({ title: 'Typed for another century', ...dated })
    .select('id')
    .single()
    .throwOnError()
  const page = await app.openAs(email)
  const card = page.getByTestId('card-announcements')
  await card.getByTestId('ann-off').click()
  await card.getByTestId(`ann-${typo.id}`).getByText('Not yet in force').waitFor()
  await card.getByTestId(`ann-${typo.id}`).click()
  await page.getByTestId(`ann-toggle-${typo.id}`).click()
  await page.keyboard.press('Escape')
  await card.getByTestId(`ann-${typo.id}`).getByText('Unpublished').waitFor()
  await card.getByTestId(`ann-${typo.id}`).click()
  await page.getByTestId(`ann-toggle-${typo.id}`).click()
  await page.getByTestId(`ann-edit-${typo.id}`).click()
  await page.getByTestId('ann-from').fill('2026-01-01')
  await page.getByTestId('ann-save').click()
  await card.getByText('All announcements are on the wall.').waitFor()
  await card.getByTestId(`ann-${typo.id}`).waitFor()
})

test('whoever rewords an announcement sees first that a colleague did', async () => {
  const { data: news } = await owner.client
    .from('announcements')
    .insert({ title: 'Closed on Friday' })
    .select('id')
    .single()
    .throwOnError()
  const page = await app.openAs(email)
  await page.getByTestId(`ann-${news.id}`).click()
  await page.getByTestId(`ann-edit-${news.id}`).click()
  await owner.client.from('announcements').update({ title: 'Closed on Saturday' }).eq('id', news.id).throwOnError()
  await page.getByTestId('ann-title').fill('Closed on Sunday')
  await page.getByTestId('ann-save').click()
  await page.getByTestId('ann-form').getByText('Closed on Saturday').waitFor()
  await page.getByTestId('ann-save').click()
  await page.getByTestId(`ann-${news.id}`).getByText('Closed on Sunday').waitFor()
})

test('who may publish, but change nothing, hears after a lost answer that it is published', async () => {
  const login = await app.user('writer')
  const permissions = {
    ver: 2,
    views: ['invoices'],
    grants: ['shared_services.decisions.create', 'shared_services.jobs.manage'],
  }
  await owner.client.from('employees').insert({ id: 'writer', name: 'Writer', permissions }).throwOnError()
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: login.id, company_id: owner.id, staff_id: 'writer', permissions })
    .throwOnError()
  const page = await app.openAs(login.email)
  async function saveTwice(table: string, form: string) {
    let isStored = false
    await page.route(`**/rest/v1/${table}?*`, async route => {
      if (!isStored) await route.fetch()
      isStored = true
      await route.abort()
    })
    await page.getByTestId(`${form}-save`).click()
    await page.getByText('try again').waitFor()
    await page.unroute(`**/rest/v1/${table}?*`)
    await page.getByTestId(`${form}-save`).click()
    await page.getByTestId(`${form}-form`).waitFor({ state: 'detached' })
  }
  await page.getByTestId('job-create').click()
  await page.getByTestId('job-job_title').fill('Baker')
  await page.getByTestId('job-department').fill('Kitchen')
  await saveTwice('hiring_requests', 'job')

  await page.getByTestId('ann-new').click()
  await page.getByTestId('ann-title').fill('Opening hours')
  await page.getByTestId('ann-files').setInputFiles([{ name: 'plan.png', mimeType: 'image/png', buffer: DOT }])
  await saveTwice('announcements', 'ann')
  await page.getByTestId('card-announcements').getByText('Opening hours').click()
  await page.getByTestId(/^att-/).click()
  await page.waitForFunction(() => document.querySelector<HTMLImageElement>('[data-testid=doc-image]')?.naturalWidth)
})
