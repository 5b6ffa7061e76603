import { expect, test, vi } from 'vitest'
import { supabase } from './client'

test('where the clock is slow, a session is renewed whenever it has run out, but not again and again', async () => {
  const session = (token: string) => ({
    ...{ access_token: token, refresh_token: 'r', token_type: 'bearer', expires_in: 3600, user: { id: 'u' } },
    expires_at: Date.now() / 1000 + 36_000,
  })
  localStorage.setItem('sb-backend-auth-token', JSON.stringify(session('hour 0')))
  let hour = 0
  let renewals = 0
  let taken = true
  vi.stubGlobal('fetch', async (address: string, { headers }: RequestInit) => {
    if (address.includes('/auth/')) {
      renewals++
      return Response.json(session(`hour ${hour}`))
    }
    const fits = taken && new Headers(headers).get('authorization') === `Bearer hour ${hour}`
    return Response.json([], { status: fits ? 200 : 401 })
  })
  const clock = vi.spyOn(performance, 'now')
  const ask = async () => (await supabase.from('branches').select()).status

  for (hour = 0; hour < 4; hour++) {
    clock.mockReturnValue(hour * 3_600_000)
    expect([await ask(), renewals]).toEqual([200, hour])
  }
  hour = 3
  taken = false
  expect([await ask(), await ask(), renewals]).toEqual([401, 401, 3])
})
