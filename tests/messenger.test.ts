import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, PASSWORD, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app.close())

const write = async (page: Page, text: string) => {
  await page.getByTestId('chat-input').fill(text)
  await page.getByTestId('chat-input').press('Enter')
  await page.getByTestId('chat-list').getByText(text).waitFor()
}

test('an employee writes to the general manager, who answers, and calls everybody to a meeting', async () => {
  const owner = await app.user('owner')
  const { data: sara } = await owner.client
    .from('employees')
    .insert({ name: 'Sara Ali', has_login: true })
    .select()
    .single()
  const { data: namesake } = await owner.client
    .from('employees')
    // Typed with two spaces, which nobody sees.
    .insert({ name: 'Sara  Ali', job_title: 'Driver', has_login: true })
    .select()
    .single()
  const login = await app.user('sara')
  await app.backend.db.query(
    'insert into staff_logins (user_id, company_id, staff_id, permissions) values ($1, $2, $3, $4)',
    [login.id, owner.id, sara.id, { ver: 2, views: ['sales'], approvals: ['hr'] }],
  )

  const hers = await app.openAs(login.email)
  await hers.getByTestId('messenger-btn').click()
  await hers.getByTestId('peer-owner').click()
  await write(hers, 'The truck is here.\nShall we unload?')

  const his = await app.open()
  await app.signIn(his, owner.email)
  await his.getByTestId('gate-admin-btn').click()
  await his.getByTestId('gate-admin-password').fill(PASSWORD)
  await his.getByTestId('gate-admin-submit').click()
  await his.getByTestId('chat-unread').waitFor()
  await his.getByTestId('messenger-btn').click()
  await his.getByTestId(`peer-${namesake.id}`).getByText('Driver').waitFor()
  await his.getByTestId(`peer-${sara.id}`).click()
  await his.getByText('Shall we unload?').waitFor()
  // What is typed stays while the messages are closed.
  await his.getByTestId('chat-input').fill('Yes, now')
  await his.keyboard.press('Escape')
  expect(await his.getByTestId('chat-unread').count()).toBe(0)
  await his.getByTestId('messenger-btn').click()
  // An answer gets lost, and the messages are closed once more before the same is sent again.
  const input = his.getByTestId('chat-input')
  const sent = '**/rest/v1/chat_messages*'
  const loseAnswer = () => his.route(sent, route => route.fetch().then(() => route.abort()), { times: 1 })
  await loseAnswer()
  await his.getByTestId('chat-send').click()
  await his.getByTestId('chat-error').waitFor()
  await his.keyboard.press('Escape')
  await his.getByTestId('messenger-btn').click()
  await his.getByTestId('chat-send').click()
  await expect.poll(() => input.inputValue()).toBe('')
  await hers.getByText('Yes, now').waitFor()

  // The same words, written anew, are another message, and what is typed meanwhile stays.
  await loseAnswer()
  await input.fill('Hurry')
  await input.press('Enter')
  await his.getByTestId('chat-error').waitFor()
  await input.fill('')
  await input.fill('Hurry')
  await his.route(sent, route => input.fill('Hurry up').then(() => route.continue()), { times: 1 })
  await input.press('Enter')
  await expect.poll(() => hers.getByText('Hurry', { exact: true }).count()).toBe(2)
  expect(await hers.getByText('Yes, now').count()).toBe(1)
  await expect.poll(() => input.inputValue()).toBe('up')
  await hers.getByTestId('messenger-close').click()

  await hers.getByTestId('meetings-btn').click()
  await hers.getByTestId('mt-title').fill('Unloading')
  await hers.getByTestId('mt-emergency').check()
  await hers.getByTestId('gen-link').click()
  await expect.poll(() => hers.getByTestId('mt-link').inputValue()).toMatch(/^https:\/\/meet\.jit\.si\/NAVO-/)
  await hers.getByTestId('mt-save').click()
  await hers.getByTestId('meeting-alerts').getByText('Live now').waitFor()

  await his.reload()
  await his.getByTestId('gate-admin-btn').click()
  await his.getByTestId('gate-admin-password').fill(PASSWORD)
  await his.getByTestId('gate-admin-submit').click()
  await his.getByTestId(/^alert-join-/).click()
  expect(await his.getByTestId('meeting-room').locator('iframe').getAttribute('src')).toMatch(/NAVO-/)

  // An approver's bar has the most buttons, and fingers need larger ones.
  await his.setViewportSize({ width: 360, height: 800 })
  const device = await his.context().newCDPSession(his)
  await device.send('Emulation.setTouchEmulationEnabled', { enabled: true })
  await his.getByTestId('mobile-header').getByTestId('messenger-btn').waitFor()
  expect(await his.evaluate(() => document.documentElement.scrollWidth)).toBe(360)
})
