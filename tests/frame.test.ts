/*
 * Checks what surrounds the screens: the Back button, failed loading, locking, search, the menu
 * and the room that the bars take up. Each test signs up its own users in one shared app and looks
 * at the page as they would, with requests intercepted where a network or server failure is
 * needed. Texts that depend on the language are compared through translate, so the same test runs
 * in Arabic and English. Answers to the browser's questions are prepared through answer before the
 * step that raises them.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { translate } from '../src/foundation/text/dictionary'
import type { Lang } from '../src/foundation/text/language'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

/** Answers the page's next question, and gives its text. */
const answer = (page: Page, yes: boolean) =>
  new Promise<string>(resolve => {
    // Has to be registered before the step that asks, because that step may not finish until the
    // dialog is answered. Callers therefore keep the promise, go back, and await it afterwards.
    // With once, a later question needs an answer of its own.
    page.once('dialog', async dialog => {
      await (yes ? dialog.accept() : dialog.dismiss())
      resolve(dialog.message())
    })
  })

test.each<Lang>(['ar', 'en'])('Back leads from a module home, and from home out, after asking (%s)', async lang => {
  const { email } = await app.user(`back.${lang}`)
  const page = await app.openAs(email, { lang })
  await openView(page, 'navgrp_reports', 'reports')
  expect(await page.getByTestId('back-bar').textContent()).toContain(translate(lang, 'nav_reports'))

  // The first step back only closes the module and asks nothing; the question comes with the next
  // one, from home.
  await page.goBack()
  await page.getByTestId('back-bar').waitFor({ state: 'detached' })
  const stay = answer(page, false)
  await page.goBack()
  expect(await stay).toBe(translate(lang, 'confirm_exit_app'))
  await page.getByTestId('executive-strip').waitFor()

  // Agreeing leads out to the blank page from before the app. The sign-in form on return shows
  // that leaving also ended the session.
  answer(page, true)
  await page.goBack()
  await page.waitForURL('about:blank')
  await page.goto(app.backend.url)
  await page.getByTestId('signin-email').waitFor()
})

test.each<Lang>(['ar', 'en'])('Back leaves a half-written invoice only when the user agrees (%s)', async lang => {
  const { email } = await app.user(`unsaved.${lang}`)
  const page = await app.openAs(email, { lang })
  await openView(page, 'navgrp_sales', 'invoices')
  await page.getByTestId('inv-list-new').click()
  await page.getByTestId('inv-customer').fill('Noor')

  const stay = answer(page, false)
  await page.goBack()
  expect(await stay).toBe(translate(lang, 'unsaved_invoice_warning'))
  // Refusing must keep both the form and what was typed in it.
  expect(await page.getByTestId('inv-customer').inputValue()).toBe('Noor')

  answer(page, true)
  await page.goBack()
  await page.getByTestId('back-bar').waitFor({ state: 'detached' })
  expect(await page.getByTestId('inv-form').count()).toBe(0)
})

test('a screen whose code is gone leaves the rest of the page at work', async () => {
  const { email } = await app.user('released')
  const page = await app.openAs(email)
  // Set before the screen is first opened, since code that the browser has loaded is not requested
  // again.
  await page.route('**/InvoicesMount-*.js', route => route.fulfill({ status: 404 }))
  await openView(page, 'navgrp_sales', 'invoices')
  await page.getByTestId('screen-failed').waitFor()
  // Another screen has to open normally and take the failure message with it.
  await openView(page, 'navgrp_scm', 'inventory')
  await page.getByTestId('screen-failed').waitFor({ state: 'detached' })

  await openView(page, 'navgrp_sales', 'invoices')
  await page.getByTestId('screen-failed').waitFor()
  await page.unroute('**/InvoicesMount-*.js')
  // Browsers that remember the failure need the page anew, which a second try gets.
  let loads = 0
  page.on('load', () => loads++)
  const retry = page.getByTestId('screen-failed').getByRole('button')
  const list = page.getByTestId('inv-list-new')
  // Retrying either shows the list in place or reloads the page, and the sum rises above 0 in both
  // cases. The button can vanish between two rounds, so a click that finds none within half a
  // second is ignored.
  await expect
    .poll(async () => {
      await retry.click({ timeout: 500 }).catch(() => {})
      return loads + (await list.count())
    })
    .toBeGreaterThan(0)
  // After a reload the invoices have to be opened anew; without one the list is already there.
  if (loads > 0) await page.getByTestId('sidebar-leaf-invoices').click()
  await list.waitFor()
})

test('trying again loads a newer release at once, and never gives up the page while no server answers', async () => {
  const { email } = await app.user('updated')
  const page = await app.openAs(email)
  await page.route('**/InvoicesMount-*.js', route => route.fulfill({ status: 404 }))
  await openView(page, 'navgrp_sales', 'invoices')
  let loaded = 0
  // Counting starts after the page has loaded, so a load seen here can only come from trying
  // again.
  page.on('load', () => loaded++)
  const tryAgain = () => page.getByTestId('screen-failed').getByRole('button').click()

  // Zero stands for no connection at all, and 502 for a gateway that answers without the server
  // behind it. Neither tells of a newer release, so reloading could lose a page that still works.
  for (const status of [0, 0, 502, 502, 502]) {
    // The route added last is asked first, so each round overrides the one before without removing
    // it.
    await page.route('**/m/version.json*', route => (status ? route.fulfill({ status }) : route.abort()))
    // The wait starts together with the click; started after it, it could miss a quick request.
    await Promise.all([page.waitForRequest('**/m/version.json*'), tryAgain()])
  }
  await page.getByTestId('screen-failed').waitFor()
  expect(loaded).toBe(0)

  await page.route('**/m/version.json*', route => route.fulfill({ json: { build: 'newer' } }))
  // The screen's code is still answered with 404, so it is the different build that brings about
  // the reload.
  await Promise.all([page.waitForEvent('load'), tryAgain()])
})

test('leaving by Back without a network signs out on this device at least', async () => {
  const { email } = await app.user('offline')
  const page = await app.openAs(email)
  // The server never hears of the logout. The sign-in form at the end therefore shows that the
  // session was dropped on the device itself.
  await page.route(/auth\/v1\/logout/, route => route.abort())
  await page.getByTestId('executive-strip').click()
  answer(page, true)
  await page.goBack()
  await page.waitForURL('about:blank')
  await page.goto(app.backend.url)
  await page.getByTestId('signin-email').waitFor()
})

test('only a screen that somebody would have to unlock again can be locked', async () => {
  const owner = await app.user('alone')
  const page = await app.openAs(owner.email)
  // Waiting for a button that is surely there keeps the count of zero below from passing merely
  // because nothing was drawn yet.
  await page.getByTestId('logout-btn').waitFor()
  expect(await page.getByTestId('lock-btn').count()).toBe(0)

  // An employee with a PIN makes the difference: after the reload the gate asks who is working,
  // and locking leads back to that gate.
  await owner.client.from('employees').insert({ name: 'سارة', login_pin: '4821' }).throwOnError()
  await page.reload()
  await page.getByTestId('gate-employee').selectOption('سارة')
  await page.getByTestId('gate-pin').fill('4821')
  await page.getByTestId('gate-submit').click()
  await page.getByTestId('lock-btn').click()
  await page.getByTestId('gate-employee').waitFor()
})

test('beside all that stands above a screen there is room to choose a company', async () => {
  const { email, id } = await app.user('groupwide')
  const service = app.backend.client(app.backend.serviceKey)
  // The user joins a second company beside his own, so there is something to switch between. The
  // long name puts the width to the test.
  const sister = { id: crypto.randomUUID(), trade_name: 'Al Noor Trading Company' }
  await service.from('companies').insert(sister).throwOnError()
  await service.from('company_members').insert({ company_id: sister.id, user_id: id }).throwOnError()
  const page = await app.openAs(email)
  const choice = page.getByTestId('company-switcher')
  await choice.waitFor()
  await expect.poll(() => choice.evaluate(({ clientWidth }) => clientWidth)).toBeGreaterThan(140)
})

test('a member with two views reaches them, and nothing else, by every road', async () => {
  const owner = await app.user('employer')
  const staff = await app.user('member')
  const { error } = await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: staff.id, company_id: owner.id, permissions: { ver: 2, views: ['expenses', 'crm'] } })
  expect(error).toBeNull()
  const page = await app.openAs(staff.email)

  expect(await page.getByTestId('lock-btn').count()).toBe(0)
  // Closed sections are counted, one for each of the two permitted views.
  expect(await page.getByTestId('sidebar-sections').getByRole('button', { expanded: false }).count()).toBe(2)
  expect(await page.getByTestId('executive-strip').count()).toBe(0)
  // Whoever doesn't see the page hears where he is.
  const heard = () => page.evaluate(() => document.querySelector('h1:focus')?.textContent)
  await expect.poll(heard).toBe('Shared Services Center')

  // Types into the header search and counts the options at once, without waiting for any to
  // appear.
  const found = async (query: string) => {
    await page.getByTestId('header-search').getByRole('combobox').fill(query)
    return (await page.getByRole('option').allTextContents()).length
  }
  // A screen, its tabs, then what can be done there.
  expect([await found('CRM'), await found('new lead'), await found('purchas')]).toEqual([2, 1, 0])
  await found('leads')
  await page.keyboard.press('Enter')
  await expect.poll(heard).toBe('Customers (CRM): Leads')
  // What opens the form doesn't send it.
  await found('new lead')
  await page.keyboard.press('Enter')
  // The form opens with the cursor in a field, and the Enter that chose it must not submit the
  // empty form, or an error would show.
  await page.locator('[role=dialog] input:focus').waitFor()
  expect(await page.getByTestId(/-error$/).count()).toBe(0)
  await page.keyboard.press('Escape')

  // The permission for expenses opens the journal view, where a new expense can be entered.
  await openView(page, 'navgrp_finance', 'journal')
  await page.getByTestId('exp-new').waitFor()
  await page.getByTestId('sidebar-quick-toggle-journal').click()
  // Force skips the checks that Playwright makes before clicking, so the press is tried even where
  // the entry is not ready for one. Banks are not among the member's views, and an error has to
  // say so.
  await page.getByTestId('sidebar-quick-journal-banks').click({ force: true })
  await page.locator('[data-toast=error]').waitFor()

  // The last road is the quick access panel, which closes and leaves the expense form open.
  await page.keyboard.press('Control+k')
  await page.getByTestId('quick-access-search').fill('new expense')
  await page.getByTestId('qa-act-f_exp').click()
  await page.getByTestId('quick-access-panel').waitFor({ state: 'detached' })
  await page.getByTestId('exp-desc').waitFor()
})

test('the operator is sent to the console, unless the workspace was asked for', async () => {
  const { email, id } = await app.user('operator')
  await app.backend.db.query("insert into public.platform_owners (user_id, role) values ($1, 'primary')", [id])
  const page = await app.open()
  // Signs in on a plain page because the operator is expected to land in the console, not in the
  // workspace.
  await app.signIn(page, email)
  await page.waitForURL('**/owner.html')
  await page.goto(`${app.backend.url}/?workspace=1`)
  await page.getByTestId('sidebar').waitFor()
  // The plain address now stays in the workspace too, so having asked for it once is remembered.
  await page.goto(app.backend.url)
  await page.getByTestId('sidebar').waitFor()
  expect(await page.getByTestId('lock-btn').count()).toBe(0)
})

test.each<Lang>(['ar', 'en'])(
  'on a phone the menu is a drawer, and nothing is wider than the screen (%s)',
  async lang => {
    const { email } = await app.user(`phone.${lang}`)
    const page = await app.openAs(email, { lang, width: 390 })
    await page.getByTestId('mobile-header').waitFor()
    expect(await page.getByTestId('sidebar-nav').isVisible()).toBe(false)

    // Names the nearest element with a test id around the focus, as the focused one may have none
    // itself.
    const focused = () =>
      page.evaluate(() => document.activeElement?.closest('[data-testid]')?.getAttribute('data-testid'))
    await page.getByTestId('mobile-menu-btn').press('Enter')
    await page.getByRole('dialog').waitFor()
    // Going backwards from the start of the open drawer has to end at its last entry. If the focus
    // could leave the drawer, it would land on the page behind it.
    await page.keyboard.press('Shift+Tab')
    expect(await focused()).toBe('sidebar-leaf-guide')
    await page.keyboard.press('Escape')
    await page.getByTestId('sidebar-nav').waitFor({ state: 'hidden' })
    // Closing gives the focus back to the button that opened the drawer, so keyboard users don't
    // lose their place.
    expect(await focused()).toBe('mobile-menu-btn')

    await page.getByTestId('mobile-menu-btn').click()
    await openView(page, 'navgrp_sales', 'sales')
    await page.getByTestId('sidebar-nav').waitFor({ state: 'hidden' })
    await page.getByTestId('quick-access-btn').click()
    await page.getByTestId('qa-depts').waitFor()
    // Anything above 0 is the number of pixels by which the page could be scrolled sideways. It is
    // measured with quick access open, so that panel has to fit as well.
    const overflow = await page.evaluate(() => document.documentElement.scrollWidth - window.innerWidth)
    expect(overflow).toBe(0)
  },
)

test('on a phone the bars leave a screen the room that it counts on, and the open tab has its whole name', async () => {
  const { email } = await app.user('narrow')
  const page = await app.openAs(email)
  await openView(page, 'navgrp_sales', 'sales')
  await openTab(page, /branch-sell$/)
  await openTab(page, /tab-orders$/)
  // The tabs are opened at full width and the window is narrowed afterwards, so the test needs no
  // drawer to get there.
  await page.setViewportSize({ width: 390, height: 800 })
  // Touch is switched on through Chromium's own protocol, because setting the viewport changes the
  // size alone.
  const device = await page.context().newCDPSession(page)
  await device.send('Emulation.setTouchEmulationEnabled', { enabled: true })
  await page.getByTestId('mobile-header').waitFor()

  const measured = () =>
    page.evaluate(() => {
      // A probe turns the variable into pixels: as the height of an element inside main it is
      // resolved with the value that holds there. It is removed at once, so repeated polling
      // leaves no trace in the layout.
      const kept = document.createElement('div')
      kept.style.height = 'var(--page-top)'
      document.querySelector('main')!.append(kept)
      const room = kept.offsetHeight
      kept.remove()
      const name = document.querySelector('[data-testid$="tab-orders"][role="tab"] span')!
      // With a bar that ends at 96 and a reserved height of 96 this gives 0. More would mean that
      // the bars cover part of the screen, less that a gap is left.
      return {
        bars: document.querySelector('[data-testid="back-bar"]')!.getBoundingClientRect().bottom - room,
        isWhole: name.scrollWidth <= name.clientWidth,
      }
    })
  // Polled because the layout needs a moment to follow the new width and the touch setting.
  await expect.poll(measured).toEqual({ bars: 0, isWhole: true })
})
