/*
 * Covers the branch screens: rents, vehicles, the directory and the rights of a branch manager.
 * Each test prepares its company through the owner's client, works in the page, and then checks
 * the rows or the figures shown. Several of them turn on corrections: a booked amount is reversed
 * and not overwritten, and a date or reading that depends on it goes back too.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, loseAnswer, openTab, openView, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

/**
 * The group has to be opened before a tab within it. Without a tab the group stays at whatever it
 * shows first.
 */
async function openBranches(page: Page, group: string, tab?: string) {
  await openView(page, 'navgrp_branches', 'branches')
  await openTab(page, `branches-workspace-branch-${group}`)
  if (tab) await openTab(page, `branches-workspace-tab-${tab}`)
}

test('a rent is paid once, although the answer is lost, and can be taken back', async () => {
  const owner = await app.user('landlord')
  const { data: branch } = await owner.client
    .from('branches')
    .insert({ name: 'Olaya' })
    .select()
    .single()
    .throwOnError()
  const rent = { branch_id: branch.id, title: 'Shop', amount: 4000, next_due: '2026-01-31' }
  const { data: obligation } = await owner.client
    .from('branch_obligations')
    .insert(rent)
    .select()
    .single()
    .throwOnError()
  // Lists the amounts in the order they were booked, so a payment taken back shows as a second,
  // negative entry and not as a missing one.
  const spent = async () => {
    const { data } = await owner.client.from('expenses').select('amount').order('created_at').throwOnError()
    return data.map(({ amount }) => amount)
  }

  const page = await app.openAs(owner.email)
  await openBranches(page, 'ops', 'obligations')
  await press(page, `br-obl-pay-${obligation.id}`)
  await page.getByTestId('br-pay-amount').fill('0')
  expect(await page.getByTestId('br-pay-save').isDisabled()).toBe(true)
  await page.getByTestId('br-pay-amount').fill('4100.50')
  // Has to be set up before the press whose answer is to be lost.
  await loseAnswer(page, 'pay_obligation')
  await page.getByTestId('br-pay-save').click()
  await page.getByText('Obligation paid and expense booked.').waitFor()
  // One expense, although the page never got the first answer: the payment was not booked a second
  // time.
  expect(await spent()).toEqual([4100.5])
  // One month after 31 January is the last day of February, which is the 28th in 2026.
  await page.getByTestId(`br-obl-row-${obligation.id}`).getByText('2026-02-28').waitFor()

  await press(page, `br-obl-takeback-${obligation.id}`)
  await page.getByTestId('take-back-save').click()
  await page.getByTestId(`br-obl-row-${obligation.id}`).getByText('2026-01-31').waitFor()
  // Taking back restores the due date and books the opposite amount, so the two add up to 0.
  expect(await spent()).toEqual([4100.5, -4100.5])

  // A colleague pays it while its form is open: it isn't due again.
  await press(page, `br-obl-edit-${obligation.id}`)
  await page.getByTestId('br-obl-f-notes').fill('By transfer')
  // This payment has an id of its own, so it counts as a new one and not as a repetition of an
  // earlier request.
  const payment = { p_id: `${obligation.id}-2`, p_obligation: obligation.id, p_due: '2026-01-31', p_amount: 4000 }
  await owner.client.rpc('pay_obligation', { ...payment, p_paid_on: '2026-02-01', p_method: 'bank' }).throwOnError()
  // The form was opened while 31 January was due. Saving it must write the note without putting
  // that old date back over the colleague's payment.
  await page.getByTestId('br-obl-save').click()
  await page.getByTestId('br-obl-form').waitFor({ state: 'detached' })
  const { data: paid } = await owner.client.from('branch_obligations').select('next_due, notes')
  expect(paid).toEqual([{ next_due: '2026-02-28', notes: 'By transfer' }])
})

test('a trip moves the odometer on, and its correction takes a slip back', async () => {
  const owner = await app.user('carrier')
  const { data: branch } = await owner.client
    .from('branches')
    .insert({ name: 'Olaya' })
    .select()
    .single()
    .throwOnError()
  const van = { branch_id: branch.id, plate_no: 'ABC 4821', odometer: 50_000 }
  const { data: vehicle } = await owner.client.from('vehicles').insert(van).select().single().throwOnError()
  const page = await app.openAs(owner.email)
  await openBranches(page, 'fleet', 'trips')
  await page.getByTestId('fl-trip-new').click()
  // Part of the plate number is enough to find the vehicle.
  await page.getByTestId('fl-trip-f-vehicle_id').fill('4821')
  await page.getByRole('listbox').waitFor()
  await page.getByTestId('fl-trip-f-km_start').fill('50000')
  // One digit too many: 501,200 less 50,000 makes 451,200 km, so the form asks before it saves.
  await page.getByTestId('fl-trip-f-km_end').fill('501200')
  await page.getByTestId('fl-trip-save').click()
  await page.getByText('The odometer is 451,200 km above its last reading').waitFor()
  await page.getByTestId('fl-trip-save-sure').click()
  const row = page.getByTestId(/^fl-trip-row-/)
  await row.getByText('451,200 km').waitFor()

  await press(page, /^fl-trip-edit-/)
  // The corrected trip is 120 km long. The odometer must follow it down to 50,120, although it
  // normally moves only upwards with a trip.
  await page.getByTestId('fl-trip-f-km_end').fill('50120')
  await page.getByTestId('fl-trip-save').click()
  await row.getByText('120 km').waitFor()
  await openTab(page, 'branches-workspace-tab-vehicles')
  await page.getByTestId(`fl-veh-row-${vehicle.id}`).getByText('50,120').waitFor()
})

test('the cost of a service that is booked is corrected by taking the service back', async () => {
  const owner = await app.user('workshop')
  const { data: branch } = await owner.client
    .from('branches')
    .insert({ name: 'Olaya' })
    .select()
    .single()
    .throwOnError()
  const van = { branch_id: branch.id, plate_no: 'ABC 4821', odometer: 50_000 }
  const { data: vehicle } = await owner.client.from('vehicles').insert(van).select().single().throwOnError()
  const service = { vehicle_id: vehicle.id, kind: 'oil', done_on: '2026-03-01', cost: 250 }
  // Two equal services, of which the first books an expense and the second is merely noted. The
  // owner's id makes their ids unique, and the test ids below repeat them with the space.
  for (const [id, p_book] of [
    ['booked', true],
    ['noted', false],
  ]) {
    const p_service = { ...service, id: `${id} ${owner.id}` }
    await owner.client.rpc('log_vehicle_service', { p_service, p_book }).throwOnError()
  }
  const page = await app.openAs(owner.email)
  await openBranches(page, 'fleet', 'maintenance')
  await press(page, `fl-mnt-edit-booked ${owner.id}`)
  await page.getByText('Take back the service to correct it.').waitFor()
  // The cost is locked because an expense stands behind it. Other fields, such as the notes, can
  // still be saved.
  expect(await page.getByTestId('fl-mnt-f-cost').isEditable()).toBe(false)
  await page.getByTestId('fl-mnt-f-notes').fill('Filter too')
  await page.getByTestId('fl-mnt-save').click()
  await page.getByTestId('fl-mnt-form').waitFor({ state: 'detached' })
  await press(page, `fl-mnt-edit-noted ${owner.id}`)
  // Without a booked expense the cost stays open to change, but the form first says that the new
  // amount won't be booked either.
  await page.getByTestId('fl-mnt-f-cost').fill('300')
  await page.getByTestId('fl-mnt-save').click()
  await page.getByText('This books no expense.').waitFor()
  await page.getByTestId('fl-mnt-save-sure').click()
  await page.getByTestId('fl-mnt-form').waitFor({ state: 'detached' })
})

test('a new branch has results of its own from its first day on', async () => {
  const { email, client } = await app.user('opening')
  const page = await app.openAs(email)
  await openBranches(page, 'dir', 'directory')
  await page.getByTestId('br-dir-new').click()
  await page.getByTestId('br-dir-f-name').fill('Olaya')
  await page.getByTestId('br-dir-save').click()
  await page.getByTestId('br-dir-form').waitFor({ state: 'detached' })
  const { data: centres } = await client.from('cost_centers').select('id, code, name, kind')
  const { data: branches } = await client.from('branches').select('cost_center_id')
  // Saving the branch also made a cost centre with the same name, and the branch points to it.
  // Sales and costs can be assigned to the branch from then on.
  expect(centres).toEqual([{ id: branches?.[0].cost_center_id, code: 'BR01', name: 'Olaya', kind: 'branch' }])
})

test('the manager of a branch sees its figures and its people alone, changes nothing, and sells for it', async () => {
  const owner = await app.user('chain')
  // The id is chosen here, so that the branch can refer to the centre without reading it back
  // first.
  const centre = `${owner.id}-olaya`
  await owner.client.from('cost_centers').insert({ id: centre, name: 'Olaya', kind: 'branch' }).throwOnError()
  const { data: branches } = await owner.client
    .from('branches')
    .insert([{ name: 'Olaya', cost_center_id: centre }, { name: 'Corniche' }])
    .select()
    .throwOnError()
  // Relies on the rows coming back in the order they were inserted: Olaya first, then Corniche.
  const [own, other] = branches
  await owner.client
    .from('employees')
    .insert([
      { id: `${owner.id}-sara`, name: 'Sara', salary: 9000, branch_id: own.id },
      { id: `${owner.id}-omar`, name: 'Omar', salary: 5000, branch_id: other.id },
    ])
    .throwOnError()
  const manager = await app.user('manager')
  // The list of branches in the permissions confines the manager to Olaya. His login is joined to
  // the company before he opens the page.
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({
      ...{ user_id: manager.id, company_id: owner.id },
      permissions: { ver: 2, views: ['branches', 'invoices'], branches: [own.id] },
    })
    .throwOnError()

  const page = await app.openAs(manager.email)
  await openBranches(page, 'mon')
  // 9,000 is Sara's salary alone. With Omar's 5,000 from the other branch it would be 14,000.
  await page.getByTestId('branch-performance').getByText('9,000.00 SAR').waitFor()
  expect(await page.getByTestId('branch-performance').textContent()).not.toContain('Corniche')
  await openTab(page, 'branches-workspace-branch-dir')
  await openTab(page, 'branches-workspace-tab-staff')
  await page.getByTestId(`br-staff-row-${owner.id}-sara`).waitFor()
  // The pattern matches rows and edit buttons alike, so a count of 1 means one person and no
  // button to change her.
  expect(await page.getByTestId(/^br-staff-(row|edit)-/).count()).toBe(1)

  await openView(page, 'navgrp_sales', 'invoices')
  await page.getByTestId('inv-list-new').click()
  await page.getByTestId('inv-customer').fill('Noor')
  await page.getByTestId('inv-line-0-description').fill('Coffee')
  await page.getByTestId('inv-line-0-price').fill('100')
  await page.getByTestId('inv-save').click()
  await page.getByTestId('inv-form').waitFor({ state: 'detached' })
  const { data: sold } = await owner.client.from('invoices').select('cost_center_id').throwOnError()
  // The test chooses no cost centre in the form, yet the invoice carries that of the manager's
  // branch.
  expect(sold).toEqual([{ cost_center_id: centre }])
})
