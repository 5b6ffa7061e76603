import { screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { ToastHost } from '../../foundation/kit/notices/ToastHost'
import type { Lang } from '../../foundation/text/language'
import { newTemporaryPassword } from './newTemporaryPassword'
import { StaffLoginPanel } from './StaffLoginPanel'
import { useStaffLogin } from './useStaffLogin'

/** What the service answers, and what it was sent. */
let answer: () => Response
const sent: Record<string, unknown>[] = []
beforeEach(() => {
  sent.length = 0
  answer = () => Response.json({})
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    sent.push(JSON.parse(body))
    return answer()
  })
})

type Given = Partial<Parameters<typeof useStaffLogin>[0]> & { isNew?: boolean }
function Panel({ isNew = false, ...given }: Given) {
  const permissions = { views: ['crm'], approvals: ['hr'], grants: ['requests.oversight'], branches: ['b1'] } as const
  const of = { employeeId: 'e1', email: 'sara@najd.sa', permissions, disabled: false, ...given }
  const login = useStaffLogin(of as Parameters<typeof useStaffLogin>[0])
  return <StaffLoginPanel login={login} isNew={isNew} email={of.email} disabled={of.disabled} />
}
const panel = (given: Given = {}, lang: Lang = 'en') =>
  show(
    <>
      <Panel {...given} />
      <ToastHost />
    </>,
    lang,
  )

const toast = (text: string) => screen.findByText(text)
const isDisabled = (testId: string) => field(testId).matches(':disabled')

test.each<[string, Parameters<typeof panel>[0], boolean]>([
  ['an address around which somebody typed blanks', { email: ' sara@najd.sa ' }, true],
  ['an employee who is not saved yet', { isNew: true }, false],
  ['an address without a dot behind the "@"', { email: 'sara@najd' }, false],
  ['a user who may not manage permissions', { disabled: true }, false],
])('whether it can be sent: %s', (_, given, ready) => {
  panel(given)
  expect([isDisabled('staff-login-save'), isDisabled('staff-login-disable')]).toEqual([!ready, !ready])
  expect(!!screen.queryByTestId('staff-login-save-first')).toBe('isNew' in given!)
  expect(isDisabled('staff-login-password')).toBe(given!.disabled === true)
})

test('a password is the same by whichever keyboard its digits are typed', () => {
  panel()
  type('staff-login-password', 'Welcome١٢٣')
  expect(field('staff-login-password').value).toBe('Welcome123')
})

test('a generated password is sent, and told once more to hand it over', async () => {
  panel()
  click('staff-login-gen')
  const password = field('staff-login-password').value
  expect(field('staff-login-pw-shown').textContent).toBe(password)
  click('staff-login-admin')
  click('staff-login-save')
  await toast('Login and permissions saved on the server')
  const common = { email: 'sara@najd.sa', staff_id: 'e1', is_admin: true }
  const permissions = { views: ['crm'], approvals: ['hr'] }
  expect(sent).toEqual([{ action: 'upsert', ...common, password, permissions }])
  expect(field('staff-login-handover').textContent).toContain(password)
  expect(field('staff-login-password').value).toBe('')

  click('staff-login-disable')
  await toast('Login disabled')
  // What was stored stays what it is.
  expect(sent[1]).toEqual({ action: 'disable', email: common.email, staff_id: 'e1', permissions })
  expect(screen.queryByTestId('staff-login-handover')).toBeNull()
})

test.each<[string, Lang, () => Response, string]>([
  ['a code of an HTTP error', 'en', () => refuse('weak_password'), 'Password must be at least 10 characters'],
  ['a code of a plain answer', 'ar', () => Response.json({ error: 'owner_only' }), 'هذه العملية للمدير العام فقط'],
  ['an unknown code', 'en', () => refuse('toString'), 'Operation failed'],
  ['an answer that cannot be read', 'en', () => new Response('<html>', { status: 502 }), 'Operation failed'],
  [
    'no network',
    'en',
    () => {
      throw new TypeError('Failed to fetch')
    },
    'Server unreachable',
  ],
])('a refusal is told, and what was typed stays: %s', async (_, lang, given, text) => {
  answer = given
  panel({}, lang)
  type('staff-login-password', 'typed')
  click('staff-login-save')
  await toast(text)
  expect(field('staff-login-password').value).toBe('typed')
  await waitFor(() => expect(isDisabled('staff-login-save')).toBe(false))
})

const refuse = (error: string) => Response.json({ error }, { status: 400 })

test('temporary passwords hold nothing that looks like another character', () => {
  const passwords = Array.from({ length: 200 }, newTemporaryPassword)
  for (const password of passwords) expect(password).toMatch(/^[A-HJ-NP-Za-hjkmnp-z2-9]{14}#7$/)
  expect(new Set(passwords).size).toBe(200)
})
