/*
 * Plays the operator's daily work in one console page: unlock requests, service requests, links
 * between companies, onboarding for electronic invoices and the ledger. Companies act through
 * clients or pages of their own, and the tests check that each side sees what the other did. A
 * small local HTTP server answers in place of the tax authority, and a temporary folder gives the
 * backend the onboarding function with settings that point to that server. The page and the
 * database are shared by all tests, so each one navigates to its own section first and uses
 * companies with names of their own.
 */
import { mkdtemp, rm, symlink, writeFile } from 'node:fs/promises'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, formsSaved, loseAnswer, openTab, openView, startApp } from './app'
import { signConsole } from './console'

let app: App
let operator: Awaited<ReturnType<App['user']>>
let page: Page
/** Plays the tax authority. */
let authority: Server
let functionsDir: string

// The order matters: the server has to listen before its port can be written to the settings, and
// the folder has to be complete before the app is started with it.
beforeAll(async () => {
  // Looks at nothing but the otp header, which Node gives in lower case whatever the sender wrote.
  // One code is accepted, and any other request, also one without a code, gets status 400 with a
  // message that the console is expected to show.
  authority = createServer(({ headers }, response) => {
    if (headers.otp === '123456') response.end('{"requestID": 1, "binarySecurityToken": "token", "secret": "secret"}')
    else response.writeHead(400).end('{"errors": [{"message": "This code is over"}]}')
  }).listen(0, '127.0.0.1')
  // The folder holds a link to the function's real source, so the code under test is the project's
  // own, while the settings file beside it stays out of the project.
  functionsDir = await mkdtemp(join(tmpdir(), 'functions-'))
  const name = 'zatca-onboarding-handler'
  await symlink(join(import.meta.dirname, '..', 'supabase', 'functions', name), join(functionsDir, name))
  // Port 0 above let the system choose a free port, so it is read back here. The cast is needed
  // because address() can also give a string or null.
  const address = `http://127.0.0.1:${(authority.address() as AddressInfo).port}`
  await writeFile(
    join(functionsDir, '.env'),
    `ZATCA_KEY_SECRET="${'a secret '.repeat(5)}"\nZATCA_SANDBOX_URL=${address}\n`,
  )

  app = await startApp({ functionsDir })
  operator = await app.user('operator')
  await app.backend.db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [operator.id])
  page = await app.open()
  await page.goto(`${app.backend.url}/owner.html`)
  await signConsole(page, operator.email)
})
// The server is closed without a question mark because it is assigned before anything in the setup
// can fail. Removing the folder removes the link in it, not the source it leads to.
afterAll(async () => {
  await app?.close()
  authority.close()
  await rm(functionsDir, { recursive: true })
})

/**
 * Creates a user and names the company through that user's own client. Supabase returns errors
 * instead of throwing them, so without throwOnError a failed insert would surface much later as a
 * missing row.
 */
async function company(name: string, company_name: string) {
  const owner = await app.user(name)
  await owner.client.from('settings').insert({ company_name }).throwOnError()
  return owner
}

test('a company that asks to open a locked section reads the answer where it asked', async () => {
  const owner = await company('huda', 'Najd Trading')
  const asked = {
    ...{ feature: 'coa', requester_name: 'Huda bint Saad', requester_title: 'CFO', requester_id_number: '1234567890' },
    ...{ letter_version: '1', letter_text: 'We take it on us', company_name: 'Najd Trading' },
  }
  const { data } = await owner.client.from('unlock_requests').insert(asked).select('id').single().throwOnError()
  // Opens the locked section on a new page at each call, so the second call shows what a company
  // finds when it comes back after the answer.
  const openSection = async () => {
    const theirs = await app.openAs(owner.email)
    await openView(theirs, 'navgrp_finance', 'journal')
    await openTab(theirs, 'ledger-tab-controls')
    return theirs
  }
  const theirs = await openSection()
  await expect.poll(() => theirs.getByTestId('gate-coa').getAttribute('data-state')).toBe('pending')

  await page.getByTestId('nav-unlocks').click()
  // Pressing reject comes first because the note is written from there. Approving afterwards must
  // keep that note, which the row is checked for below.
  await page.getByTestId(`unlock-reject-${data.id}`).click()
  await page.getByTestId(`unlock-note-${data.id}`).fill('Checked by phone')
  await page.getByTestId(`unlock-approve-${data.id}`).click()
  await page.getByTestId(`unlock-revoke-${data.id}`).waitFor()
  expect(await page.getByTestId(`unlock-row-${data.id}`).innerText()).toContain('Checked by phone')

  await (await openSection()).getByTestId('gate-coa-open').waitFor()
})

// Two answers meet here: one is being typed in the console while the other is written through the
// operator's client. The first save must stop at a notice and change nothing, and only a second
// save after going on may replace the other answer.
test('an answer to a service request never covers that of a colleague who was quicker', async () => {
  const owner = await company('omar', 'Tabuk Farms')
  const request = {
    kind: 'change',
    title: 'Tickets for visitors',
    form: { contact_value: '0512345678', goal: 'Less paper' },
  }
  await owner.client.from('service_requests').insert(request).throwOnError()

  await page.getByTestId('nav-requests').click()
  await page.getByText('Tickets for visitors').click()
  await page.getByTestId('rq-status').selectOption('quoted')
  await page.getByTestId('rq-customer-note').fill('Next week')
  // This lands after the form was opened and before it is saved, so the form rests on a status
  // that no longer holds.
  const change = { status: 'declined', owner_note: 'They pay late' }
  await operator.client.from('service_requests').update(change).eq('title', request.title).throwOnError()
  await page.getByTestId('rq-save').click()
  await page.getByTestId('rq-overtaken').waitFor()
  // Reads as the company does. The operator's note was written together with 'declined', yet
  // owner_note must come back as null here.
  const answer = async () =>
    (await owner.client.from('service_requests').select('status, customer_note, owner_note').throwOnError()).data
  expect(await answer()).toEqual([{ status: 'declined', customer_note: null, owner_note: null }])

  await page.getByTestId('rq-go-on').click()
  await page.getByTestId('rq-save').click()
  await expect.poll(answer).toEqual([{ status: 'quoted', customer_note: 'Next week', owner_note: null }])
  // The number was given in its local form, 0512345678. For the link the leading 0 gives way to
  // the country code 966.
  expect(await page.getByTestId('rq-reply').getAttribute('href')).toContain('wa.me/966512345678')
  await formsSaved(page)
})

// The link asks for register 1010101010, which two companies with the same name carry. The
// operator therefore has to choose one and confirm it before the link can be forwarded.
test('a link goes to the company with the register that the request names, also where two have the same', async () => {
  const holding = await company('holding', 'Rawabi Holding')
  const subsidiary = await company('subsidiary', 'Rawabi Retail')
  const namesake = await company('namesake', 'Rawabi Retail')
  const { db } = app.backend
  // Both companies get the same register straight in the database, so neither name nor register
  // can tell them apart, and the option below is picked by its email.
  await db.query("update tenant_companies set zatca_cr_number = '1010101010' where tenant_id in ($1, $2)", [
    subsidiary.id,
    namesake.id,
  ])
  const p = {
    ...{ holding_name: 'Rawabi', holding_cr: '2020202020', sub_name: 'Retail', sub_cr: '1010101010' },
    ...{ mode: 'manual', scope: 'full' },
  }
  const { data: link } = await holding.client.rpc('stk_link_request', { p }).throwOnError()

  await page.getByTestId('nav-stklinks').click()
  // Nobody recorded the holding's register yet.
  await page.getByTestId('stklink-warn').waitFor()
  const forward = page.getByTestId(`stklink-fwd-${link.id}`)
  await page.getByTestId(`stklink-pick-${link.id}`).click()
  await page.getByRole('option', { name: subsidiary.email }).click()
  // Choosing a company isn't enough while the warning stands: the button stays disabled until the
  // box is ticked.
  expect(await forward.isDisabled()).toBe(true)
  await page.getByTestId(`stklink-ok-${link.id}`).check()
  await loseAnswer(page, 'stk_link_forward')
  await forward.click()
  await page.getByText('No connection').first().waitFor()
  // Leaves time for the list to reload or move after the lost answer. Pressing at once could
  // succeed even if the entry was about to change its place.
  await page.waitForTimeout(1000)
  // It stands where it was, so that the next press concerns no other company.
  await forward.click()
  await page.getByText('Forwarded to the subsidiary').first().waitFor()
  // Asks through the chosen subsidiary's client, so the answer shows that the link arrived at that
  // company and not just that the console reported success.
  const status = async () =>
    (await subsidiary.client.from('stk_links').select('status').eq('id', link.id).throwOnError()).data
  await expect.poll(status).toEqual([{ status: 'forwarded' }])
  await formsSaved(page)
})

test('a company goes through the onboarding for electronic invoices, and a new request asks for care', async () => {
  await company('sara', 'Asir Sweets')
  await page.getByTestId('nav-zatca').click()
  await page.getByTestId('zatca-search').fill('asir')
  // The search was typed in small letters and must still find "Asir Sweets". Waiting for a single
  // row also matters for the next click, since Playwright refuses to click when a locator matches
  // several elements.
  await expect.poll(() => page.getByTestId(/^zrow/).count()).toBe(1)
  await page.getByTestId(/^zopen/).click()
  expect(await page.getByTestId('z-activate').isDisabled()).toBe(true)
  await page.getByTestId('z-generate').click()
  await page.getByTestId('z-vat-err').waitFor()
  // Arabic digits for 310122393500003. The field has to take them as a number of 15 digits, since
  // the request is generated from it afterwards.
  await page.getByTestId('z-vat').fill('٣١٠١٢٢٣٩٣٥٠٠٠٠٣')
  await page.getByTestId('z-category').fill('Sweets')
  await page.getByTestId('z-address').fill('7485 King Fahd Road, Abha')
  await page.getByTestId('z-generate').click()
  await expect.poll(() => page.getByTestId('z-csr').inputValue()).toMatch(/^LS0tLS1CRUdJTi/)

  // A wrong code first: the local server answers 400, its message shows behind the console's own
  // words, and the typed code stays for correction. Once the right code is accepted, the field is
  // emptied.
  await page.getByTestId('z-otp').fill('999999')
  await page.getByTestId('z-activate').click()
  await page.getByText('The authority refused the request: This code is over').waitFor()
  expect(await page.getByTestId('z-otp').inputValue()).toBe('999999')
  await page.getByTestId('z-otp').fill('123456')
  await page.getByTestId('z-activate').click()
  await expect.poll(() => page.getByTestId('zatca-status').innerText()).toContain('Active')
  expect(await page.getByTestId('z-otp').inputValue()).toBe('')
  // With a company already active, a new request is locked behind a box to tick, because it takes
  // the status from Active back to In progress.
  expect(await page.getByTestId('z-generate').isDisabled()).toBe(true)
  await page.getByTestId('z-ack').check()
  await page.getByTestId('z-generate').click()
  await expect.poll(() => page.getByTestId('zatca-status').innerText()).toContain('In progress')

  await page.getByTestId('zatca-by-hand').click()
  await page.getByTestId('z-status-cr').fill('3030303030')
  await page.getByTestId('z-status-save').click()
  const register = async () =>
    (await operator.client.from('tenant_companies').select('zatca_cr_number').eq('company_name', 'Asir Sweets')).data
  await expect.poll(register).toEqual([{ zatca_cr_number: '3030303030' }])
  // Nothing that was saved is asked about.
  await page.getByTestId('tenant-drawer-close').click()
  // Playwright dismisses a browser dialog that nobody listens for. A question about unsaved input
  // would thus be answered with no, the drawer would stay, and this wait would fail.
  await page.getByTestId('tenant-drawer').waitFor({ state: 'detached' })
})

// Books one income and one expense by hand and follows them to the cockpit. The sums are exact, so
// they hold only while no earlier test books revenue or cloud costs for the operator.
test('what is noted in the ledger shows in the cockpit', async () => {
  await page.getByTestId('nav-ledger').click()
  await page.getByTestId('ledger-add').click()
  await page.getByTestId('lf-amount').fill('0')
  await page.getByTestId('lf-save').click()
  await page.getByTestId('lf-amount-err').waitFor()
  await page.getByTestId('lf-amount').fill('1150.50')
  await page.getByTestId('lf-save').click()
  await page.getByTestId('ledger-drawer').waitFor({ state: 'detached' })
  await page.getByTestId('ledger-tab-expenses').click()
  await page.getByTestId('ledger-add').click()
  await page.getByTestId('lf-amount').fill('99')
  // The listener has to be there before the click, or Playwright would dismiss the question and
  // the form would stay open. once() leaves later dialogs alone.
  page.once('dialog', question => question.accept())
  await page.getByTestId('lf-cancel').click()
  await page.getByTestId('ledger-add').click()
  // What was given up doesn't come back.
  expect(await page.getByTestId('lf-amount').inputValue()).toBe('')
  // No category is chosen, and the amount is expected on the cloud card below, so the form's
  // preset decides where it counts.
  await page.getByTestId('lf-amount').fill('150')
  await page.getByTestId('lf-save').click()
  await page.getByTestId(/^ledger-row/).waitFor()

  await page.getByTestId('nav-cockpit').click()
  await expect.poll(() => page.getByTestId('cycle-card-revenue').innerText()).toContain('1,150.50')
  expect(await page.getByTestId('cycle-card-cloud').innerText()).toContain('150.00')
  // Income less expense: 1,150.50 − 150.00 = 1,000.50. The 99 that was given up must not appear in
  // it.
  await expect.poll(() => page.getByTestId('diag-headline').innerText()).toContain('1,000.50')
  await page.getByTestId('diag-partial').waitFor()

  await page.getByTestId('nav-ledger').click()
  // The hyphen at the end of the pattern keeps it from matching the confirm button, whose id
  // begins with ledger-delconfirm.
  await page.getByTestId(/^ledger-del-/).click()
  await page.getByTestId(/^ledger-delconfirm-/).click()
  await expect.poll(() => page.getByTestId(/^ledger-row/).count()).toBe(0)
})
