import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { onToast } from '../kit/toasts'
import { tenantContext } from './tenantContext'
import { useOptionalTenantTable } from './useOptionalTenantTable'
import { useTenantTable } from './useTenantTable'

interface Bill {
  id: string
  tenant_id?: string
  created_at?: string
  due_date?: string
  notes?: string
  total?: number
}

interface Sent {
  method: string
  query: URLSearchParams
  body: Bill
}

/** Answers a request: rows, a refusal, or a promise of either. */
let answer: (sent: Sent) => unknown
let toasts: string[]
let stopToasts: () => void

class Refusal {
  constructor(
    readonly message: string,
    readonly code = 'P0001',
  ) {}
}

beforeEach(() => {
  toasts = []
  stopToasts = onToast(toast => toasts.push(toast.message))
  tenantContext.set({ id: 'tenant-a', scoped: true, opt: {} })
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.stubGlobal('fetch', async (url: string, { method, body }: { method: string; body?: string }) => {
    const reply = await answer({ method, query: new URL(url).searchParams, body: body && JSON.parse(body) })
    const status = reply instanceof Refusal ? 400 : method === 'PATCH' || method === 'DELETE' ? 204 : 200
    return new Response(status === 204 ? null : JSON.stringify(reply), { status })
  })
})

afterEach(() => {
  stopToasts()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const idsOf = (rows: Bill[]) => rows.map(row => row.id)

/** A promise to be kept later, so that answers can arrive in any order. */
function later<Value>() {
  let arrive: (value: Value) => void = () => {}
  const promise = new Promise<Value>(resolve => {
    arrive = resolve
  })
  return { promise, arrive }
}

async function openBills(rows: Bill[]) {
  answer = () => rows
  const { result } = renderHook(() => useTenantTable<Bill>('purchases'))
  await waitFor(() => expect(result.current.loading).toBe(false))
  return result
}

test('reads and writes nothing until the company is known', async () => {
  answer = vi.fn()
  tenantContext.set({ scoped: null })
  const { result } = renderHook(() => useTenantTable<Bill>('purchases'))
  expect(result.current).toMatchObject({ rows: [], loading: true, connected: true })

  await act(async () => {
    expect(await result.current.insertRow({ total: 5 })).toBeNull()
    expect(await result.current.updateRow('b1', { total: 5 })).toBe(false)
    expect(await result.current.deleteRow('b1')).toBe(false)
  })
  expect(answer).not.toHaveBeenCalled()
  expect(result.current.connected).toBe(false)
  expect(toasts).toEqual([
    '⚠️ لم يُحفظ السجل في "purchases": قاعدة البيانات أو عزل الشركة غير جاهز.',
    '⚠️ لم يُحدّث السجل في "purchases": قاعدة البيانات أو عزل الشركة غير جاهز.',
    '⚠️ لم يُحذف السجل من "purchases": قاعدة البيانات أو عزل الشركة غير جاهز.',
  ])
})

test('a write is sent for the company and patches the rows', async () => {
  const bills = await openBills([{ id: 'b1', notes: 'first' }])
  const sent: Sent[] = []
  answer = request => {
    sent.push(request)
    return request.body
  }
  await act(async () => {
    await bills.current.insertRow({ id: 'b2', tenant_id: 'tenant-b', due_date: '', notes: '' })
    await bills.current.updateRow('b1', { tenant_id: 'tenant-b', due_date: '', notes: 'changed' })
  })
  expect(sent[0].body).toEqual({
    id: 'b2',
    tenant_id: 'tenant-a',
    created_at: expect.any(String),
    due_date: null,
    notes: '',
  })
  expect(sent[1].body).toEqual({ due_date: null, notes: 'changed' })
  expect(Object.fromEntries(sent[1].query)).toEqual({ id: 'eq.b1', tenant_id: 'eq.tenant-a' })
  expect(bills.current.rows).toMatchObject([{ id: 'b2' }, { id: 'b1', notes: 'changed' }])

  await act(async () => {
    await bills.current.deleteRow('b2')
  })
  expect(idsOf(bills.current.rows)).toEqual(['b1'])
})

test('a refusal is told and leaves the rows, until something succeeds again', async () => {
  const bills = await openBills([{ id: 'b1', total: 10 }])
  answer = () => new Refusal('branch_not_in_tenant')
  await act(async () => {
    expect(await bills.current.insertRow({ total: 5 })).toBeNull()
    expect(await bills.current.updateRow('b1', { total: 5 })).toBe(false)
    expect(await bills.current.deleteRow('b1')).toBe(false)
    await bills.current.refresh()
  })
  expect(toasts).toEqual([
    '⚠️ لم يُحفظ السجل في "purchases": الفرع المختار غير صالح.',
    '⚠️ لم يُحدّث السجل في "purchases": الفرع المختار غير صالح.',
    '⚠️ لم يُحذف السجل من "purchases": branch_not_in_tenant',
    '⚠️ تعذّر تحميل بيانات جدول "purchases": branch_not_in_tenant',
  ])
  expect(bills.current).toMatchObject({ rows: [{ id: 'b1', total: 10 }], loading: false, connected: false })

  answer = () => []
  await act(() => bills.current.refresh())
  expect(bills.current).toMatchObject({ rows: [], connected: true })
})

test('an older answer never replaces the rows of a newer one', async () => {
  const bills = await openBills([])
  const [older, newer] = [later<Bill[]>(), later<Bill[]>()]
  const answers = [older.promise, newer.promise]
  answer = () => answers.shift()
  await act(async () => {
    const loads = [bills.current.refresh(), bills.current.refresh()]
    newer.arrive([{ id: 'new' }])
    await loads[1]
    older.arrive([{ id: 'old' }])
    await loads[0]
  })
  expect(idsOf(bills.current.rows)).toEqual(['new'])
})

test('what is saved while a load runs stays on the screen', async () => {
  const bills = await openBills([{ id: 'b1' }, { id: 'b2' }])
  const load = later<Bill[]>()
  answer = ({ method, body }) => (method === 'GET' ? load.promise : body)
  await act(async () => {
    const refreshed = bills.current.refresh()
    await bills.current.insertRow({ id: 'b3' })
    await bills.current.deleteRow('b1')
    load.arrive([{ id: 'b1' }, { id: 'b2' }])
    await refreshed
  })
  expect(idsOf(bills.current.rows)).toEqual(['b3', 'b2'])
})

test('another company empties the rows at once, and late answers for the old one are dropped', async () => {
  const bills = await openBills([{ id: 'of a' }])
  const [ofA, ofB] = [later<Bill[]>(), later<Bill[]>()]
  answer = ({ query }) => (query.get('tenant_id') === 'eq.tenant-a' ? ofA.promise : ofB.promise)
  act(() => void bills.current.refresh())
  act(() => tenantContext.set({ id: 'tenant-b' }))
  expect(bills.current).toMatchObject({ rows: [], loading: true })

  await act(async () => ofA.arrive([{ id: 'of a' }]))
  expect(bills.current).toMatchObject({ rows: [], loading: true })
  await act(async () => ofB.arrive([{ id: 'of b' }]))
  await waitFor(() => expect(idsOf(bills.current.rows)).toEqual(['of b']))
  expect(toasts).toEqual([])
})

test.each([
  ['a missing table', new Refusal('relation does not exist', '42P01'), { exists: false, rows: [], loading: true }, 0],
  ['a table that is there', [], { exists: true, rows: [], loading: false, connected: true }, 0],
  [
    'any other failure',
    new Refusal('permission denied', '42501'),
    { exists: true, loading: false, connected: false },
    1,
  ],
])('an optional table: %s', async (_, reply, expected, told) => {
  answer = () => reply
  const { result } = renderHook(() => useOptionalTenantTable<Bill>('purchases'))
  expect(result.current.exists).toBeNull()
  await waitFor(() => expect(result.current).toMatchObject(expected))
  expect(toasts).toHaveLength(told)
})
