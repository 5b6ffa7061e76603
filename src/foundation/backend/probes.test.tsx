import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useFeatureProbes } from './probes'
import { tenantContext } from './tenantContext'

/** What the database refuses, by "table.columns". */
let refused: Record<string, string>
let numbering: unknown

beforeEach(() => {
  refused = {}
  numbering = true
  tenantContext.set({ scoped: null, p4c: null })
  vi.stubGlobal('fetch', async (url: string) => {
    const { pathname, searchParams } = new URL(url)
    const table = pathname.split('/').at(-1)
    const code = refused[`${table}.${searchParams.get('select')}`]
    if (code) return Response.json({ code, message: 'refused' }, { status: 400 })
    return Response.json(table === 'document_numbering_enabled' ? numbering : [])
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const signIn = (userId: string | null) => renderHook(user => useFeatureProbes(user), { initialProps: userId })

test('a feature is on when all that it needs is there', async () => {
  refused = { 'invoices.currency_code': '42703', 'rfqs.tenant_id': 'PGRST205' }
  numbering = 'true'
  const { rerender } = signIn('user')
  await waitFor(() => expect(tenantContext.get()).toMatchObject({ fx: false, src: false, pay: true, plan: true }))
  expect(tenantContext.get()).toMatchObject({ scoped: true, numbering: false })

  rerender(null)
  expect(tenantContext.get()).toMatchObject({ scoped: null, fx: null, pay: null, numbering: null })
})

test('without companies kept apart nothing else is asked', async () => {
  refused = { 'settings.tenant_id': '42703' }
  signIn('user')
  await waitFor(() => expect(tenantContext.get().scoped).toBe(false))
  expect(tenantContext.get()).toMatchObject({ p4c: null, numbering: null })
})

test('a database that gave no answer is asked again', async () => {
  vi.useFakeTimers()
  refused = { 'settings.tenant_id': 'PGRST301' }
  signIn('user')
  await act(() => vi.advanceTimersByTimeAsync(5_000))
  expect(tenantContext.get().scoped).toBeNull()
  refused = {}
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(tenantContext.get()).toMatchObject({ scoped: true, p4c: true })
})
