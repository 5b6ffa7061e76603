import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, show, type } from '../../tests/screen'
import { MyAppActivation } from './MyAppActivation'

vi.hoisted(() => vi.stubEnv('VITE_CAPTCHA_SITE_KEY', 'site key'))
vi.mock('../foundation/backend/useFigures', () => ({
  useFigures: () => ({ figures: { staff: true, used: 0, allowance: 1, employee_code: 'E-8' }, retry: () => {} }),
}))

test('where signing in needs a security check, giving the password once more does too', async () => {
  let solve = (_: string) => {}
  window.turnstile = {
    render: (_, { callback }) => {
      solve = callback
      return 'challenge'
    },
    remove: () => {},
  }
  const sent: object[] = []
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    sent.push(JSON.parse(body))
    return Response.json({ error_code: 'invalid_credentials', msg: 'Invalid login credentials' }, { status: 400 })
  })
  await act(async () => show(<MyAppActivation />))
  type('myapp-pw', 'wrong١٢٣')
  expect(screen.getByTestId<HTMLButtonElement>('myapp-request').disabled).toBe(true)
  act(() => solve('solved'))
  click('myapp-request')
  expect((await screen.findByTestId('myapp-err')).textContent).toBe('Wrong password.')
  expect(sent).toMatchObject([{ password: 'wrong123', gotrue_meta_security: { captcha_token: 'solved' } }])
})
