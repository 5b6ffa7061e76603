import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useFeatureProbes } from './probes'
import { tenantContext } from './tenantContext'

/** What the database refuses, by "table.columns". */
let refused: Record<string, string>
let numbering: unknown
/** What it tells of itself; null where it is too old for that. */
let features: object | null
let asked: string[]

beforeEach(() => {
  refused = {}
  numbering = true
  features = null
  asked = []
  tenantContext.set({ scoped: null, p4c: null })
  vi.stubGlobal('fetch', async (url: string) => {
    const { pathname, searchParams } = new URL(url)
    const table = pathname.split('/').at(-1) ?? ''
    asked.push(table)
    if (table === 'database_features') {
      return features ? Response.json(features) : Response.json({ code: 'PGRST202' }, { status: 404 })
    }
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

test('a database that tells what it has is only asked for the rest', async () => {
  const columns = {
    ...{ settings: ['tenant_id'], announcements: ['id', 'tenant_id'], purchases: ['po_number'] },
    ...{ exchange_rates: ['tenant_id'], invoices: ['total'], expenses: ['vat_amount', 'paid'] },
  }
  features = { columns, numbering: true, moment: '7' }
  refused = { 'invoices.currency_code': '42703' }
  signIn('user')
  await waitFor(() => expect(tenantContext.get()).toMatchObject({ fx: false, numbering: true, req: true }))
  expect(tenantContext.get()).toMatchObject({ scoped: true, p4c: true, pol: true, expx: true })
  expect(asked.filter(table => table === 'database_features')).toHaveLength(1)
  for (const known of ['settings', 'announcements', 'expenses', 'document_numbering_enabled']) {
    expect(asked).not.toContain(known)
  }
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
