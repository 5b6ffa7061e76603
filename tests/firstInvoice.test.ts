/*
 * Takes a new operator through the console, from claiming it to issuing and voiding an invoice,
 * and looks into the database for what was really stored. The seller's details come first, since
 * the invoice form gives way to them while they are incomplete. The customers are companies that
 * signed up beforehand, and the form fills itself from their settings. The steps share one page
 * and one invoice, so they can't be reordered.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app'
import { signConsole } from './console'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

/**
 * The keys are the ends of the publisher- test ids, so one loop can fill the form and another
 * check it. The VAT number is left out on purpose: the test enters it separately to see it
 * refused, dropped and accepted.
 */
const DETAILS = {
  ...{ name_ar: 'شركة الواحة', name_en: 'Oasis', entity_ar: 'شركة شخص واحد', cr_number: '7012345678' },
  ...{ cr_issued: '2025-05-04', vat_effective: '2025-06-01', short_address: 'RHMA1234', building_no: '12' },
  ...{ secondary_no: '34', postal_code: '12345', street_ar: 'العليا', street_en: 'Olaya', district_ar: 'المروج' },
  ...{ district_en: 'Muruj', city_ar: 'الرياض', city_en: 'Riyadh' },
}

test('a new operator issues a right first invoice, and no wrong one on the way', async () => {
  const { db } = app.backend
  const operator = await app.user('operator')
  // The address has to be stored before the operator signs in, as the claim below depends on it.
  await db.query('insert into app.platform_owner_config (primary_email) values ($1)', [operator.email])
  const companies = []
  for (const [name, company_name, tax_number] of [
    ['huda', 'Najd Trading', '311111111111113'],
    ['omar', 'Asir Farms', '322222222222223'],
  ]) {
    const company = await app.user(name)
    await company.client.from('settings').insert({ company_name, tax_number }).throwOnError()
    companies.push(company)
  }

  const page = await app.open()
  const fill = (testId: string, text: string) => page.getByTestId(testId).fill(text)
  await page.goto(`${app.backend.url}/owner.html`)
  await signConsole(page, operator.email)
  await page.getByTestId('claim-submit').click()
  await page.getByTestId('seller-problem').waitFor()

  // Whoever passes that over is asked when it matters.
  await page.getByTestId('nav-accounting').click()
  await page.getByTestId('inv-new').click()
  expect(await page.getByTestId('publisher-cr_number').inputValue()).toBe('')
  for (const [field, value] of Object.entries(DETAILS)) await fill(`publisher-${field}`, value)
  await page.getByTestId('publisher-save').click()
  await page.getByTestId('publisher-error').filter({ hasText: 'Enter the VAT number' }).waitFor()
  // With the number of the examples he is asked again, for that alone.
  await fill('publisher-vat_number', '300000000000003')
  await page.getByTestId('publisher-save').click()
  // The form closes although the number was not kept. Opened again, it shows that field empty and
  // the others as they were typed, so nobody has to enter them twice.
  await page.getByTestId('publisher-form').waitFor({ state: 'detached' })
  await page.getByTestId('seller-details').click()
  await expect.poll(() => page.getByTestId('publisher-vat_number').inputValue()).toBe('')
  for (const [field, value] of Object.entries(DETAILS)) {
    expect(await page.getByTestId(`publisher-${field}`).inputValue()).toBe(value)
  }
  await fill('publisher-vat_number', '310000000000003')
  await page.getByTestId('publisher-save').click()
  await page.getByTestId('seller-problem').waitFor({ state: 'detached' })

  await page.getByTestId('inv-new').click()
  // Omar's company is picked first and then replaced by Huda's. If anything of the first choice
  // stayed behind, the invoice would carry 322222222222223 instead of the number expected below.
  await fill('if-email', 'omar')
  await page.locator('[role=option]').click()
  await expect.poll(() => page.getByTestId('if-vat').inputValue()).toBe('322222222222223')
  // A complete address is enough here, without choosing an option.
  await fill('if-email', companies[0].email)
  await expect.poll(() => page.getByTestId('if-name').inputValue()).toBe('Najd Trading')
  // A corrected name must reach the invoice without costing it the VAT number of the chosen
  // company.
  await fill('if-name', 'Najd Trading Co.')
  await fill('if-amount', '1,000')
  await page.getByTestId('if-amount').press('Enter')
  await page.getByTestId('inv-drawer').waitFor({ state: 'detached' })
  const { rows } = await db.query(
    `select customer_name, customer_vat, total::float, seller ->> 'vat_number' as seller from platform_invoices`,
  )
  // The amount is read with its thousands separator, and 1000 with 15 % tax is 1150. The single
  // row also shows that Enter issued one invoice and not two.
  expect(rows).toEqual([
    { customer_name: 'Najd Trading Co.', customer_vat: '311111111111113', total: 1150, seller: '310000000000003' },
  ])

  // A double click voids nothing, also where the row keeps its buttons in a menu.
  const [voids, means] = ['inv-void-INV-0000001', 'inv-void-INV-0000001-sure'].map(id => page.getByTestId(id))
  // Attached is all that can be waited for, because a button inside a closed menu is not visible.
  await voids.waitFor({ state: 'attached' })
  // Finds the button that opens the popover around the void button. Without such a popover the
  // selector matches nothing, which does no harm, as showButton then never clicks it.
  const menu = page.locator(`[popovertarget="${await voids.evaluate(button => button.closest('[popover]')?.id)}"]`)
  const showButton = async () => (await voids.isVisible()) || menu.click()
  await showButton()
  await voids.dblclick()
  expect((await db.query('select status from platform_invoices')).rows).toEqual([{ status: 'issued' }])
  // The double click may have left the confirming button hidden, for instance with the menu
  // closed; then the first step is taken again.
  if (!(await means.isVisible())) {
    await showButton()
    await voids.click()
  }
  await means.click()
  // The click returns before the database has changed, so the status is polled.
  await expect
    .poll(async () => (await db.query('select status from platform_invoices')).rows)
    .toEqual([{ status: 'void' }])

  // Visitors see who runs the service.
  const visitor = await app.open()
  // This page never signed in. Name and registration number have to stand in the same line.
  await visitor
    .getByTestId('publisher-line')
    .filter({ hasText: /Oasis.*7012345678/ })
    .waitFor()
})
