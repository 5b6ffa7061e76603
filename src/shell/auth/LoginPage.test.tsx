/*
 * Runs the sign-in pages against a stubbed network and a stubbed captcha, and checks both what
 * they show and what they send. The tests share three variables: sent collects the requests to the
 * sign-in service, answer makes the reply, and solve plays the visitor who completes the captcha.
 * A test sets answer before it submits, and calls solve after the page is rendered, because the
 * captcha hands over its callback only when it is drawn.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, type } from '../../../tests/screen'
import { AdminUnlock } from './AdminUnlock'
import { LoginPage } from './LoginPage'

// Hoisted above the imports, so the variable is there by the time the pages' modules load.
vi.hoisted(() => vi.stubEnv('VITE_CAPTCHA_SITE_KEY', 'site key'))

/** What the page sent to the sign-in service, and what that answers. */
let sent: { path: string; body: Record<string, unknown> }[]
/**
 * A function and not a ready response, because the body of a Response can be read only once.
 */
let answer: () => Response
let solve: (token: string) => void

const refusal = () => Response.json({ code: 'invalid_credentials', msg: 'Invalid login credentials' }, { status: 400 })

beforeEach(() => {
  // Only the countdown waits for the test; answers come in their own time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  sent = []
  // Requests outside /auth/ get an empty list and are not recorded, so sent can be compared as a
  // whole.
  vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) => {
    const { pathname } = new URL(address)
    if (!pathname.startsWith('/auth/')) return Response.json([])
    sent.push({ path: pathname, body: JSON.parse(body) })
    return answer()
  })
  // A captcha that is drawn again replaces solve, which therefore acts on the latest one.
  window.turnstile = {
    render: (_, { callback }) => {
      solve = callback
      return 'challenge'
    },
    remove: () => {},
  }
})

afterEach(() => {
  vi.useRealTimers()
})

const isDisabled = (testId: string) => screen.getByTestId<HTMLButtonElement>(testId).disabled

test('nothing is sent before the captcha is solved, and each try needs a new one', async () => {
  answer = refusal
  await act(async () => render(<LoginPage onAuthed={() => {}} />))
  type('signin-email', 'sara@bakery.sa')
  type('signin-password', 'wrong password')
  // The event goes to the form directly, because a disabled button would pass on no click.
  fireEvent.submit(screen.getByTestId('signin-submit'))
  expect(screen.getByTestId('signin-error').textContent).toBe('captcha_required')
  expect(sent).toEqual([])

  act(() => solve('solved'))
  expect(isDisabled('signin-submit')).toBe(false)
  click('signin-submit')
  await waitFor(() => expect(screen.getByTestId('signin-error').textContent).toBe('Invalid login credentials'))
  expect(screen.getByRole('alert').textContent).toContain('كلمة السر غير صحيحة')
  expect(sent).toMatchObject([{ path: '/auth/v1/token', body: { gotrue_meta_security: { captcha_token: 'solved' } } }])
  // The token went out with the failed try, so the button waits for another one.
  expect(isDisabled('signin-submit')).toBe(true)
})

test('a security check that the service refuses is no wrong password', async () => {
  answer = () => Response.json({ error_code: 'captcha_failed', msg: 'captcha protection' }, { status: 400 })
  await act(async () => render(<AdminUnlock accountEmail="sara@bakery.sa" onUnlock={() => {}} onBack={() => {}} />))
  type('gate-admin-password', 'first password')
  act(() => solve('too old'))
  click('gate-admin-submit')
  await waitFor(() => expect(screen.getByTestId('gate-error').textContent).toBe('captcha_required'))
})

test('a new owner sees what is missing, then waits a minute before the mail can be sent again', async () => {
  answer = () => Response.json({ id: 'u1', email: 'sara@bakery.sa' })
  await act(async () => render(<LoginPage onAuthed={() => {}} />))
  click('tab-signup')
  await screen.findByTestId('reg-fullname')
  act(() => solve('solved'))
  type('reg-fullname', 'Sara')
  // A missing company is not complained about while the form is being filled, only once it was
  // submitted.
  expect(screen.queryByTestId('err-companyName')).toBeNull()
  click('reg-submit')
  expect(screen.getByTestId('err-companyName').textContent).toBe('reg_err_company')
  type('reg-company', ' Bakery ')
  expect(screen.queryByTestId('err-companyName')).toBeNull()
  type('reg-field', 'Food')
  type('reg-email', ' sara@bakery.sa ')
  // Eleven Arabic digits, one too many: they become 05123456789, lose the leading 0 and are cut to
  // nine, 512345678. That is why +966512345678 is expected below.
  type('reg-phone', '٠٥١٢ ٣٤٥ ٦٧٨٩')
  type('reg-password', '12345678')
  click('reg-submit')
  expect(screen.getByTestId('reg-error').textContent).toBe('reg_terms_required')
  expect(sent).toEqual([])

  click('reg-terms')
  click('reg-submit')
  await screen.findByTestId('reg-sent-panel')
  expect(sent[0].body).toMatchObject({
    email: 'sara@bakery.sa',
    data: { company_name: 'Bakery', owner_phone: '+966512345678', role: 'owner', terms_version: '2026-10-15' },
  })
  await act(async () => {}) // By then the new captcha is drawn.
  // With the captcha solved, the countdown alone can still hold the button.
  act(() => solve('solved for the next mail'))
  const pass = (seconds: number) => act(() => vi.advanceTimersByTime(seconds * 1000))
  // After 59 seconds it is still locked, and the 60th opens it.
  pass(59)
  expect(isDisabled('reg-resend')).toBe(true)
  pass(1)
  expect(isDisabled('reg-resend')).toBe(false)
  click('reg-resend')
  await screen.findByTestId('reg-resend-done')
  expect(isDisabled('reg-resend')).toBe(true)

  click('reg-back-signin')
  expect(screen.getByTestId<HTMLInputElement>('signin-email').value).toBe('sara@bakery.sa')
  expect(screen.getByTestId('signin-notice').textContent).toBe('signup_verified_check_email')
})
