import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type TestBackend, testBackend } from './testing'

/** What a page uses to reach its tables, as if the backend had served that page. */
async function openPage({ url, anonKey }: TestBackend) {
  vi.stubGlobal('window', { __NAVO_BACKEND__: { url, anonKey } })
  return {
    ...(await import('../src/foundation/backend/client')),
    ...(await import('../src/foundation/backend/probes')),
    ...(await import('../src/foundation/backend/tableSource')),
    ...(await import('../src/foundation/backend/tenantContext')),
    ...(await import('../src/foundation/kit/toasts')),
  }
}

let backend: TestBackend
let page: Awaited<ReturnType<typeof openPage>>
let toasts: string[]

beforeAll(async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  backend = await testBackend()
  page = await openPage(backend)
  page.onToast(toast => toasts.push(toast.message))
})
beforeEach(() => {
  toasts = []
})
afterAll(async () => {
  await page?.supabase.auth.signOut()
  await backend?.close()
})

async function signUp(email: string): Promise<string> {
  const { data, error } = await page.supabase.auth.signUp({ email, password: 'correct horse' })
  if (error) throw error
  return data.user!.id
}

test('a table of several pages is read whole and in its order', async () => {
  const company = await signUp('owner@company.test')
  const neighbour = crypto.randomUUID()
  await backend.db.query(
    `insert into customers (tenant_id, name, created_at)
     select case when n % 10 = 0 then $2::uuid else $1::uuid end, 'customer ' || n, now() - n * interval '1 minute'
     from generate_series(1, 2500) n`,
    [company, neighbour],
  )
  page.tenantContext.set({ id: company, scoped: true })
  const customers = page.createTableSource('customers')
  await customers.actions.refresh()
  const { rows, loading, connected } = customers.state.get()
  const expected = Array.from({ length: 2500 }, (_, index) => index + 1).filter(n => n % 10)
  expect({ loading, connected }).toEqual({ loading: false, connected: true })
  expect(rows.map(row => row.name)).toEqual(expected.map(n => `customer ${n}`))
})

test('a write without the right to it is told as a failure, and one of a row that is gone', async () => {
  const company = await signUp('owner2@company.test')
  const employee = await signUp('employee@company.test')
  await backend.db.query(
    `insert into staff_logins (user_id, company_id, permissions) values ($1, $2, '{"ver": 2, "views": ["crm"]}')`,
    [employee, company],
  )
  page.tenantContext.set({ id: company, scoped: true })

  const runs = page.createTableSource('payroll')
  expect(await runs.actions.updateRow('any', { total: 0 })).toBe(false)
  expect(await runs.actions.deleteRow('any')).toBe(false)
  const customers = page.createTableSource('customers')
  expect(await customers.actions.updateRow('gone', { name: 'x' })).toBe(false)
  expect(await customers.actions.deleteRow('gone')).toBe(false)
  expect(toasts).toEqual([
    '⚠️ لم يُحدّث السجل في "payroll": هذا الإجراء خارج صلاحياتك',
    '⚠️ لم يُحذف السجل من "payroll": هذا الإجراء خارج صلاحياتك',
    '⚠️ لم يُحدّث السجل في "customers": حذفه شخص آخر في هذه الأثناء.',
    '⚠️ لم يُحذف السجل من "customers": حذفه شخص آخر في هذه الأثناء.',
  ])
})

test('what others change shows without a flicker, and without reading the rest again', async () => {
  const company = await signUp('owner4@company.test')
  await backend.db.query(
    `insert into customers (id, tenant_id, name, created_at)
     select $1 || n, $1::uuid, 'customer ' || n, now() - n * interval '1 minute' from generate_series(1, 1200) n`,
    [company],
  )
  await page.probeColumns({ settings: 'tenant_id' })
  page.tenantContext.set({ id: company, scoped: true })
  const customers = page.createTableSource('customers')
  const employees = page.createTableSource('employees')
  await Promise.all([customers.actions.refresh(), employees.actions.refresh()])
  const before = customers.state.get().rows
  const drawn = vi.fn()
  customers.state.subscribe(drawn)
  const fetched = vi.spyOn(globalThis, 'fetch')
  const renew = async () => {
    fetched.mockClear()
    await Promise.all([customers.renew(0), employees.renew(0)])
    return fetched.mock.calls.map(([url]) => String(url).split('/').at(-1))
  }

  expect(await renew()).toEqual(['table_changes'])
  expect(drawn).not.toHaveBeenCalled()

  const other = backend.client()
  await other.auth.signInWithPassword({ email: 'owner4@company.test', password: 'correct horse' })
  await other.from('customers').update({ name: 'renamed' }).eq('id', `${company}7`).throwOnError()
  await other.from('customers').insert({ name: 'new' }).throwOnError()
  await other.from('employees').insert({ name: 'Sara' }).throwOnError()
  expect(await renew()).toEqual(['table_changes'])
  expect(employees.state.get().rows).toMatchObject([{ name: 'Sara' }])

  await other.from('customers').delete().eq('id', `${company}9`).throwOnError()
  expect(await renew()).toEqual(['table_changes', 'table_changes'])
  fetched.mockRestore()
  const { rows } = customers.state.get()
  expect(rows).toHaveLength(1200)
  expect(rows[0]).toMatchObject({ name: 'new' })
  expect(rows.filter(row => !before.includes(row)).map(row => row.name)).toEqual(['new', 'renamed'])
  expect(drawn).toHaveBeenCalledTimes(2)

  // More than a page of changes: the table is read again.
  await backend.db.query("update customers set phone = '1' where tenant_id = $1", [company])
  await customers.renew(0)
  expect(customers.state.get().rows.every(row => row.phone === '1')).toBe(true)
})

test('a page that holds the documents since a day stays in step with them alone, until it needs older ones', async () => {
  const company = await signUp('owner5@company.test')
  await page.probeColumns({ settings: 'tenant_id' })
  page.tenantContext.set({ id: company, scoped: true })
  const store = (dates: string[]) =>
    backend.db.query(
      `insert into expenses (id, tenant_id, description, amount, date)
       select $1 || date, $1::uuid, date, 1, date::date from unnest($2::text[]) as date`,
      [company, dates],
    )
  await store(['2024-06-30', '2025-12-31', '2026-01-01', '2026-06-30', '2026-12-31'])
  const expenses = page.createTableSource('expenses', { from: '2026-01-01' })
  await expenses.actions.refresh()
  const held = () =>
    expenses.state
      .get()
      .rows.map(row => row.description)
      .sort()
  expect(held()).toEqual(['2026-01-01', '2026-06-30', '2026-12-31'])

  await store(['2025-05-05', '2026-05-05'])
  await backend.db.query("delete from expenses where tenant_id = $1 and date = '2026-01-01'", [company])
  await backend.db.query("update expenses set date = '2025-06-30' where tenant_id = $1 and date = '2026-06-30'", [
    company,
  ])
  const fetched = vi.spyOn(globalThis, 'fetch')
  await expenses.renew(0)
  expect(fetched.mock.calls.map(([url]) => String(url).split('/').at(-1))).toEqual(['table_changes', 'table_changes'])
  expect(held()).toEqual(['2026-05-05', '2026-12-31'])

  fetched.mockClear()
  expenses.actions.holdFrom('2026-06-01')
  expect(fetched).not.toHaveBeenCalled()
  const count = (rows: number) => vi.waitFor(() => expect(held()).toHaveLength(rows))
  expenses.actions.holdFrom('2025-01-01')
  await count(5)
  expenses.actions.holdFrom()
  await count(6)
  fetched.mockRestore()
})

test('a saved row comes back as the database completed it, and a refusal in the words of the system', async () => {
  const company = await signUp('owner3@company.test')
  page.tenantContext.set({ id: company, scoped: true })
  const projects = page.createTableSource('projects')
  const saved = await projects.actions.insertRow({ name: 'Tower', code: 'T-1', start_date: '' })
  expect(saved).toMatchObject({ tenant_id: company, budget_amount: 0, start_date: null })
  expect(projects.state.get().rows).toEqual([saved])

  const warehouses = page.createTableSource('warehouses')
  expect(await warehouses.actions.insertRow({ code: 'W1', name: 'Main', branch_id: 'of another company' })).toBeNull()
  expect(toasts).toEqual(['⚠️ لم يُحفظ السجل في "warehouses": الفرع المختار غير صالح.'])
})

test('a register comes without its pictures, and so does what changed in it', async () => {
  const company = await signUp('owner6@company.test')
  await page.probeColumns({ settings: 'tenant_id' })
  page.tenantContext.set({ id: company, scoped: true })
  const photo = 'data:image/jpeg;base64,AAAA'
  await page.supabase.from('employees').insert({ name: 'Sara', salary: 5000, photo }).throwOnError()
  const employees = page.createTableSource('employees', { without: ['photo'] })
  await employees.actions.refresh()
  expect(employees.state.get().rows).toMatchObject([{ name: 'Sara', salary: 5000, tenant_id: company }])

  await page.supabase.from('employees').update({ name: 'Sara Ali' }).eq('name', 'Sara').throwOnError()
  await employees.renew(0)
  expect(employees.state.get().rows).toMatchObject([{ name: 'Sara Ali', salary: 5000 }])
  expect(employees.state.get().rows[0]).not.toHaveProperty('photo')
})
