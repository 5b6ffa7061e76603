/*
 * Runs the page's table sources against a local backend with a real database and checks what they
 * hold, what they send and which messages they show. One backend, one set of page modules and one
 * list of toasts serve the whole run. The tests stay apart because each signs up an owner of its
 * own and makes that user's id the current tenant before it creates a source. Changes by other
 * people come straight through the database or through a client, past the source under test, which
 * has to notice them when it renews or saves.
 */
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { RecordTable, TableOptions } from '../src/foundation/backend/tableSource'
import { companyTables, insert, withoutTriggers } from '../supabase/companyTables'
import { type TestBackend, testBackend } from './testing'

/** What a page uses to reach its tables, as if the backend had served that page. */
async function openPage({ url, anonKey }: TestBackend) {
  // The global has to stand before the modules below are loaded, so they come through import()
  // inside the function. The import of tableSource at the top is of types alone and loads nothing.
  vi.stubGlobal('window', { __NAVO_BACKEND__: { url, anonKey } })
  return {
    ...(await import('../src/foundation/backend/client')),
    ...(await import('../src/foundation/backend/formWork')),
    ...(await import('../src/foundation/backend/probes')),
    ...(await import('../src/foundation/backend/tableSource')),
    ...(await import('../src/foundation/backend/tenantContext')),
    ...(await import('../src/foundation/kit/notices/toasts')),
  }
}

let backend: TestBackend
let page: Awaited<ReturnType<typeof openPage>>
let toasts: string[]

beforeAll(async () => {
  // The spy comes before the backend because testBackend hands over console.error as its log at
  // the moment it is called. Started the other way round, the backend would keep the real function
  // and print the refusals that these tests provoke.
  vi.spyOn(console, 'error').mockReturnValue()
  backend = await testBackend()
  page = await openPage(backend)
  // One listener is enough for the run: it looks up the variable when a toast arrives, and so
  // fills the fresh array that beforeEach has put there.
  page.onToast(toast => toasts.push(toast.message))
})
beforeEach(() => {
  toasts = []
})
afterAll(async () => {
  // If beforeAll fails, these variables may still be undefined, and this hook runs all the same.
  // Signing out comes first, while there is still a server to ask.
  await page?.supabase.auth.signOut()
  await backend?.close()
})

/** A table that a screen shows until the test ends, once its rows are there. */
async function openTable<Name extends RecordTable>(name: Name, options?: TableOptions<Name>) {
  const source = page.createTableSource(name, options)
  // open() runs at once, and what it returns is the function that closes the table again, which is
  // kept for the end of the test. Waiting may take 20 seconds, since the usual one second of
  // waitFor can be short for thousands of rows.
  onTestFinished(source.open())
  await vi.waitFor(() => expect(source.state.get().loading).toBe(false), 20_000)
  return source
}

/**
 * The returned id doubles as the tenant id of the new company. The page's client is signed in as
 * this user afterwards, so with two calls in a row the later user is the one who acts.
 */
async function signUp(email: string): Promise<string> {
  const { data, error } = await page.supabase.auth.signUp({ email, password: 'correct horse' })
  if (error) throw error
  return data.user!.id
}

test('a table of several pages is read whole and in its order', async () => {
  const company = await signUp('owner@company.test')
  const neighbour = crypto.randomUUID()
  // Every tenth row goes to a neighbour: of 2500 rows, 250 are foreign and 2250 must arrive.
  // Customer n is n minutes old, so the newest first means customer 1, 2 and so on to 9, then 11.
  // A foreign row, a lost page or two pages in the wrong order would each break the comparison of
  // names.
  await backend.db.query(
    `insert into customers (tenant_id, name, created_at)
     select case when n % 10 = 0 then $2::uuid else $1::uuid end, 'customer ' || n, now() - n * interval '1 minute'
     from generate_series(1, 2500) n`,
    [company, neighbour],
  )
  page.tenantContext.set({ id: company, scoped: true })
  const customers = await openTable('customers')
  const { rows, loading, connected } = customers.state.get()
  const expected = Array.from({ length: 2500 }, (_, index) => index + 1).filter(n => n % 10)
  expect({ loading, connected }).toEqual({ loading: false, connected: true })
  expect(rows.map(row => row.name)).toEqual(expected.map(n => `customer ${n}`))
})

test('a write without the right to it is told as a failure, and one of a row that is gone', async () => {
  const company = await signUp('owner2@company.test')
  const employee = await signUp('employee@company.test')
  // The employee signed up last and is therefore the one who writes. The views name crm alone:
  // payroll is refused for want of a permission, while customers may be written and fails because
  // no row has that id.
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
  // The toasts stand in the order of the calls. The first two say that the action is beyond the
  // user's permissions, the last two that somebody else deleted the record meanwhile.
  expect(toasts).toEqual([
    '⚠️ هذا الإجراء خارج صلاحياتك',
    '⚠️ هذا الإجراء خارج صلاحياتك',
    '⚠️ حذفه شخص آخر في هذه الأثناء.',
    '⚠️ حذفه شخص آخر في هذه الأثناء.',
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
  const [customers, employees] = await Promise.all([openTable('customers'), openTable('employees')])
  // Keeps the row objects themselves, not copies. The comparison further down goes by identity, so
  // a row that was read again with equal content would count as a new one.
  const before = customers.state.get().rows
  const drawn = vi.fn()
  customers.state.subscribe(drawn)
  const fetched = vi.spyOn(globalThis, 'fetch')
  // Renews both tables at the same time and returns the last part of each address that was
  // fetched. A single 'table_changes' for two tables shows that they share one request. Clearing
  // the mock first keeps the requests of earlier rounds out of the answer.
  const renew = async () => {
    fetched.mockClear()
    await Promise.all([customers.renew(0), employees.renew(0)])
    return fetched.mock.calls.map(([url]) => String(url).split('/').at(-1))
  }

  expect(await renew()).toEqual(['table_changes'])
  expect(drawn).not.toHaveBeenCalled()

  const other = backend.client()
  await other.auth.signInWithPassword({ email: 'owner4@company.test', password: 'correct horse' })
  // Ids were made as the company followed by n, so this is customer 7. A refused write comes back
  // as a value and not as an exception, hence throwOnError: without it the test would go on as if
  // the change had happened.
  await other.from('customers').update({ name: 'renamed' }).eq('id', `${company}7`).throwOnError()
  await other.from('customers').insert({ name: 'new' }).throwOnError()
  await other.from('employees').insert({ name: 'Sara' }).throwOnError()
  expect(await renew()).toEqual(['table_changes'])
  expect(employees.state.get().rows).toMatchObject([{ name: 'Sara' }])

  await other.from('customers').delete().eq('id', `${company}9`).throwOnError()
  // A deletion takes a second request for changes, but still no reading of the whole table.
  expect(await renew()).toEqual(['table_changes', 'table_changes'])
  fetched.mockRestore()
  const { rows } = customers.state.get()
  expect(rows).toHaveLength(1200)
  expect(rows[0]).toMatchObject({ name: 'new' })
  expect(rows.filter(row => !before.includes(row)).map(row => row.name)).toEqual(['new', 'renamed'])
  // Three rounds give two drawings: none for the round without news, one for the renamed and the
  // new customer together, one for the deletion. The count of rows stays at 1200 because one came
  // and one went.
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
  // The date is also stored as the description, which later updates of the date leave alone. So
  // held() names a row by its first date even after it has moved, and sorting these texts puts
  // them in order of time.
  const store = (dates: string[]) =>
    backend.db.query(
      `insert into expenses (id, tenant_id, description, amount, date)
       select $1 || date, $1::uuid, date, 1, date::date from unnest($2::text[]) as date`,
      [company, dates],
    )
  await store(['2024-06-30', '2025-12-31', '2026-01-01', '2026-06-30', '2026-12-31'])
  const expenses = await openTable('expenses', { from: '2026-01-01' })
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
  // Of the two new rows, the one of 2025 lies before the held range and stays out. The deleted row
  // goes, and so does the one whose date moved to 2025-06-30, although it still exists. That
  // leaves 2026-05-05 and 2026-12-31.
  await expenses.renew(0)
  expect(fetched.mock.calls.map(([url]) => String(url).split('/').at(-1))).toEqual(['table_changes', 'table_changes'])
  expect(held()).toEqual(['2026-05-05', '2026-12-31'])

  fetched.mockClear()
  // A later start asks for nothing that the page doesn't hold already, so no request may go out.
  // Going back to 2025-01-01 does need older rows: two from 2026 and three from 2025 make 5.
  // Without a start, the row of 2024-06-30 joins them as the sixth.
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
  // The empty text of a date field is stored as null, and the database adds the tenant and the
  // budget of 0. The source was never opened, yet it takes the saved row into its state.
  const saved = await projects.actions.insertRow({ name: 'Tower', code: 'T-1', start_date: '' })
  expect(saved).toMatchObject({ tenant_id: company, budget_amount: 0, start_date: null })
  expect(projects.state.get().rows).toEqual([saved])

  const warehouses = page.createTableSource('warehouses')
  expect(await warehouses.actions.insertRow({ code: 'W1', name: 'Main', branch_id: 'of another company' })).toBeNull()
  expect(toasts).toEqual(['⚠️ الفرع المختار غير صالح.'])
})

test('a table that nobody shows is read by nobody, and whoever follows it hears that there is news', async () => {
  const company = await signUp('owner13@company.test')
  page.tenantContext.set({ id: company, scoped: true })
  const cashbox = page.createTableSource('cashbox')
  const heard = vi.fn()
  onTestFinished(cashbox.state.subscribe(heard))
  const fetched = vi.spyOn(globalThis, 'fetch')
  const before = cashbox.state.get().rows
  await cashbox.actions.refresh()
  await cashbox.renew(0)
  // Nothing happened: a screen was opened, or its window came back to the front.
  await cashbox.renew(1000)
  expect(fetched).not.toHaveBeenCalled()
  fetched.mockRestore()
  // Following the state is not the same as opening the table. refresh() and renew(0) each tell the
  // follower once without fetching anything; renew(1000) directly after them stays silent.
  expect(heard).toHaveBeenCalledTimes(2)
  expect(cashbox.state.get().rows).toEqual(before)
})

test('a register comes without its pictures, and so does what changed in it', async () => {
  const company = await signUp('owner6@company.test')
  await page.probeColumns({ settings: 'tenant_id' })
  page.tenantContext.set({ id: company, scoped: true })
  const photo = 'data:image/jpeg;base64,AAAA'
  await page.supabase.from('employees').insert({ name: 'Sara', salary: 5000, photo }).throwOnError()
  const employees = await openTable('employees', { without: ['photo'] })
  expect(employees.state.get().rows).toMatchObject([{ name: 'Sara', salary: 5000, tenant_id: company }])

  await page.supabase.from('employees').update({ name: 'Sara Ali' }).eq('name', 'Sara').throwOnError()
  await employees.renew(0)
  expect(employees.state.get().rows).toMatchObject([{ name: 'Sara Ali', salary: 5000 }])
  // toMatchObject passes over properties it wasn't asked about, so a photo that slipped in with
  // the change needs this check of its own.
  expect(employees.state.get().rows[0]).not.toHaveProperty('photo')
})

/** Has a form save something. */
async function saveBy<Saved>(form: ReturnType<typeof page.beginWork>, save: () => Promise<Saved>): Promise<Saved> {
  // The work has to be started before save() is called, so that the write happens while the form
  // is at it. finally ends it after a failure as well, which lets the same form start again for
  // the next attempt.
  const saved = form.start()
  return save().finally(saved)
}

/** Lets the next request of a kind reach the server, and loses what it answers. */
function loseAnswer(method: string) {
  // Takes hold of the present fetch before it is replaced; otherwise the mock would call itself.
  // The answer is awaited before it is thrown away, so the server has done the work by then.
  // Requests with other methods pass through, and the mock removes itself after the first match,
  // which lets the repetition succeed.
  const { fetch } = globalThis
  const lost = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, options) => {
    const answer = await fetch(address, options)
    if (options?.method !== method) return answer
    lost.mockRestore()
    throw new TypeError('Failed to fetch')
  })
}

test('a form whose answer got lost is sent again, and what was changed in it since is saved as well', async () => {
  const company = await signUp('owner7@company.test')
  page.tenantContext.set({ id: company, scoped: true })
  const customers = await openTable('customers')
  const form = page.beginWork()
  const send = (name: string) => saveBy(form, () => customers.actions.insertRow({ name, phone: '1' }))
  loseAnswer('POST')
  expect(await send('Sara')).toBeNull()
  // The first attempt was stored although the page got null. The second one from the same form
  // must end in that same row with the new name, not in a second row.
  expect(await send('Sara Ali')).toMatchObject({ name: 'Sara Ali', phone: '1' })
  const stored = async () => {
    const { data } = await page.supabase.from('customers').select('name').order('name').throwOnError()
    return data.map(({ name }) => name)
  }
  expect(await stored()).toEqual(['Sara Ali'])

  // Another form, and a record that only looks the same, are others, also after a lost answer once the page shows it.
  loseAnswer('POST')
  await customers.actions.insertRow({ name: 'Sara Ali', phone: '2' })
  await customers.actions.refresh()
  await customers.actions.insertRow({ name: 'Sara Ali', phone: '2' })
  loseAnswer('POST')
  await saveBy(page.beginWork(), () => customers.actions.insertRow({ name: 'Omar' }))
  await saveBy(page.beginWork(), () => customers.actions.insertRow({ name: 'Huda' }))
  expect(await stored()).toEqual(['Huda', 'Omar', 'Sara Ali', 'Sara Ali', 'Sara Ali'])

  const [{ id }] = customers.state.get().rows
  loseAnswer('DELETE')
  // The first call deletes the row and loses the answer, the second finds nothing left and still
  // counts as done. That differs from the id 'gone' above, which this page had never tried to
  // delete.
  expect([await customers.actions.deleteRow(id), await customers.actions.deleteRow(id)]).toEqual([false, true])
})

test('a procedure that answers with what it stored before is no success for what was changed since', async () => {
  const company = await signUp('owner11@company.test')
  page.tenantContext.set({ id: company, scoped: true })
  const customers = page.createTableSource('customers')
  const form = page.beginWork()
  // The first call of the procedure fails like a lost connection, the second returns Sara although
  // Huda was sent. The phone also comes back different, 0501 for 501. The source has to give null,
  // and the toast says that this was saved before, without the latest edit.
  const answers = [Promise.reject(new TypeError('Failed to fetch')), { name: 'Sara', phone: '0501' }]
  const send = (name: string) =>
    saveBy(form, () => customers.actions.insertRow({ name, phone: '501' }, async () => answers.shift() as never))
  expect([await send('Sara'), await send('Huda')]).toEqual([null, null])
  expect(toasts.at(-1)).toBe('⚠️ حُفظ هذا من قبل دون آخر تعديل')
})

test('who changes what somebody else changed meanwhile is told of it first', async () => {
  const company = await signUp('owner8@company.test')
  page.tenantContext.set({ id: company, scoped: true })
  const { data } = await page.supabase.from('customers').insert({ name: 'Sara', phone: '1' }).select().single()
  const customers = page.createTableSource('customers')
  const close = customers.open()
  await vi.waitFor(() => expect(customers.state.get().rows).toHaveLength(1))
  const form = page.beginWork()
  await page.supabase.from('customers').update({ phone: '2', email: 'sara@a.test' }).eq('id', data!.id).throwOnError()

  // The page still holds phone 1 and no email. Phone 3 meets the stored 2, so the first save stops
  // and reports that in form.met, without a toast. Saving again after being told goes through. The
  // null for the email repeats what the page knew, so it is no change and leaves the other
  // person's address in place.
  const save = () =>
    saveBy(form, () => customers.actions.updateRow(data!.id, { name: 'Sara', phone: '3', email: null }))
  expect(await save()).toBe(false)
  expect(form.met).toEqual([{ column: 'phone', typed: '3', stored: '2' }])
  expect(await save()).toBe(true)
  expect(customers.state.get().rows).toMatchObject([{ phone: '3', email: 'sara@a.test' }])
  expect(toasts).toEqual([])
  close()
})

test('a form undoes nothing of somebody who changed one of its fields alike, and knows what it stored itself', async () => {
  const company = await signUp('owner12@company.test')
  page.tenantContext.set({ id: company, scoped: true })
  const { data } = await page.supabase
    .from('inventory')
    .insert({ name: 'Ring', uom: 'pc', code: 'R' })
    .select()
    .single()
  const { id } = data!
  // This price has 17 digits, of which a JavaScript number is sure to keep only 15. Saving 5 over
  // it below must not be taken for a clash with somebody else's change.
  await backend.db.query('update inventory set cost_price = 1234567.1234567891 where id = $1', [id])
  const items = page.createTableSource('inventory')
  const close = items.open()
  await vi.waitFor(() => expect(items.state.get().rows).toHaveLength(1))
  const form = page.beginWork()
  const save = (fields: object) => saveBy(form, () => items.actions.updateRow(id, fields))

  await page.supabase.from('inventory').update({ name: 'Gold ring', uom: 'g' }).eq('id', id).throwOnError()
  await items.actions.refresh()
  // Both sides say 'Gold ring', so the name is no clash; the unit differs from the stored one and
  // is the single field reported.
  expect(await save({ name: 'Gold ring', uom: 'pc', code: 'R1' })).toBe(false)
  expect(form.met).toEqual([{ column: 'uom', typed: 'pc', stored: 'g' }])

  expect(await save({ cost_price: 5 })).toBe(true)
  loseAnswer('POST')
  // R2 is stored but its answer is lost. When R3 follows, the stored code is no longer the one the
  // page shows, yet it comes from this very form, so nothing is reported and the save succeeds.
  expect([await save({ code: 'R2' }), await save({ code: 'R3' })]).toEqual([false, true])
  expect(items.state.get().rows).toMatchObject([{ uom: 'g', cost_price: 5, code: 'R3' }])
  close()
})

test('a value that a table refuses is told by the name of its field', async () => {
  const company = await signUp('owner10@company.test')
  page.tenantContext.set({ id: company, scoped: true })
  const courses = page.createTableSource('training_courses')
  const captions: Record<string, string> = { hours: 'عدد الساعات' }
  const form = page.beginWork({
    ...{ row: undefined, entered: {} },
    // The source knows the column 'hours'; the form supplies the caption that the message puts in
    // front of the refusal.
    describe: column => ({ caption: captions[column], text: '' }),
  })
  const course = { title: 'Forklift', start_date: '2026-01-01', hours: 0 }
  expect(await saveBy(form, () => courses.actions.insertRow(course))).toBeNull()
  expect(toasts).toEqual(['⚠️ عدد الساعات: لم تُقبل هذه القيمة'])
})

test('in every table, a lost answer stores no second row, and two people who change different fields undo nothing', async () => {
  const company = await signUp('owner9@company.test')
  page.tenantContext.set({ id: company, scoped: true })
  const tables = await companyTables(backend.db)
  // Faults are collected instead of thrown, so that one run names every table that fails.
  const faults: string[] = []
  let [inserted, changed] = [0, 0]

  await withoutTriggers(backend.db, tables, async () => {
    for (const { name, stored, full } of tables) {
      const { rows } = await backend.db.query<{ inserts: boolean; columns: string[] }>(
        `select has_table_privilege('authenticated', $1, 'insert') as inserts, array(
           select attname from pg_attribute join pg_type on pg_type.oid = atttypid
           where attrelid = $1::regclass and attnum > 0 and typname in ('text', 'numeric', 'date')
             and attname !~ '(^id|_id|_by)$' and has_column_privilege('authenticated', $1::regclass, attnum, 'update')
         ) as columns`,
        [`public.${name}`],
      )
      const [{ inserts }] = rows
      const columns = rows[0].columns.filter(column => column in full) // what a view adds is stored elsewhere
      const source = page.createTableSource(name as 'customers')
      const count = () => backend.db.query(`select from ${stored} where tenant_id = $1`, [company])

      if (inserts) {
        // These three are left out so that the database fills them in, as it does for a new record
        // from a form.
        const { id, tenant_id, created_at, ...record } = full
        const send = () => source.actions.insertRow(record as never)
        loseAnswer('POST')
        const answers = [await send(), await send()]
        const { rows } = await count()
        // A few refuse what says nothing sensible.
        inserted += rows.length
        // A table that refused the record has no rows and is passed over. Otherwise the first
        // answer must be lost, the second must be there, and one row must be stored.
        if (rows.length > 0 && (answers[0] || !answers[1] || rows.length > 1)) faults.push(`${name}: stored twice`)
      }
      if (columns.length > 1) {
        await backend.db.query(`delete from ${stored} where tenant_id = $1`, [company])
        await backend.db.query(insert(stored, { ...full, id: 7, tenant_id: company }))
        const close = source.open()
        await vi.waitFor(() => expect(source.state.get().rows).toHaveLength(1))
        const [row] = source.state.get().rows
        const form = page.beginWork()
        const [theirs, ours] = columns
        // Gives a different value of the same kind: 'x' becomes 'y', 1 becomes 2, and the date
        // moves on. Object keys are texts, so the number 1 finds its entry too.
        const other = (column: string) => ({ x: 'y', 1: 2, '2026-01-01': '2026-02-02' })[full[column]]
        // The error is kept and not thrown: 42501 is the PostgreSQL code for a missing privilege,
        // and a table that answers so is not counted as a fault below.
        const { error } = await page.supabase
          .from(name as 'customers')
          .update({ [theirs]: other(theirs) } as object)
          .eq('id', row.id)
        // Sends the whole row as the page first read it, including the outdated value of the
        // column that was changed elsewhere. Only the second column may be written; the other must
        // keep its newer value.
        const saved = await saveBy(form, () => source.actions.updateRow(row.id, { ...row, [ours]: other(ours) }))
        const { rows: left } = await backend.db.query<Record<string, unknown>>(
          `select to_jsonb(it) ->> $2 as theirs, to_jsonb(it) ->> $3 as ours from ${stored} as it where tenant_id = $1`,
          [company, theirs, ours],
        )
        // A numeric column with two decimals gives 2.00 where the test wrote 2, so '.00' is cut
        // off before the texts are compared.
        const isKept = `${left[0].theirs} ${left[0].ours}`.replaceAll('.00', '') === `${other(theirs)} ${other(ours)}`
        // What only operators answer is no register.
        if (error?.code !== '42501' && !(saved && isKept)) faults.push(`${name}: ${theirs} or ${ours} undone`)
        close()
        changed++
      }
    }
  })
  expect(faults).toEqual([])
  // An empty list of faults would also result from skipping the tables. These two counts make sure
  // that enough of them were really tried.
  expect(inserted).toBeGreaterThan(80)
  expect(changed).toBeGreaterThan(80)
}, 120_000)
