/*
 * Runs the SQL behind announcements, milestones, hub cards, hiring requests, job applications and
 * the directory import, and checks what each caller may write or read. One database and one owner
 * are made before the tests and shared by them, so rows written by one test are still there in the
 * next. `hire` turns a set of permissions into a caller, the test acts through that caller's own
 * `query`, and the returned rows or the rejection are compared. Tests that need an empty company
 * make another owner.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
})
afterAll(() => db.close())

/**
 * PostgreSQL's code for insufficient privilege, which a violated row security policy raises as
 * well. Other rejections below are told apart by their message.
 */
const refused = { code: '42501' }

/**
 * Stores the employee first and then makes a login for the same `staff_id`, with the same
 * permissions on both sides. The tests share one owner, so each of them hires under ids that no
 * other test has used.
 */
async function hire(id: string, permissions: object = {}, fields: { department?: string } = {}): Promise<User> {
  const staff_id = `${id} ${owner.id}`
  await owner.query('insert into employees (id, name, department, permissions) values ($1, $2, $3, $4)', [
    staff_id,
    id,
    fields.department ?? '',
    permissions,
  ])
  return newStaff(db, owner, { staff_id, permissions: { ...permissions } })
}
/**
 * `grants('news.edit')` gives `{ grants: ['shared_services.news.edit'] }`.
 */
const grants = (...keys: string[]) => ({ grants: keys.map(key => `shared_services.${key}`) })

test('announcements are written, reworded and taken off the wall each by who may do that', async () => {
  const writer = await hire('writer', grants('decisions.create'))
  const editor = await hire('editor', grants('news.edit'))
  const publisher = await hire('publisher', grants('news.publish'))
  const write = (by: User) => by.query("insert into announcements (title, kind) values ('News', 'decree')")
  // `what` is pasted into the statement, because a SET clause can't be a parameter; it only ever
  // holds literals of this test. There is no WHERE, so the change meets whatever announcements the
  // caller may change, and `returning id` gives one row for each.
  const change = (by: User, what: string) => by.query(`update announcements set ${what} returning id`)

  // The editor is refused before the writer succeeds, so a single announcement exists when the
  // changes below expect one row each.
  await expect(write(editor)).rejects.toMatchObject(refused)
  await write(writer)
  // Having written the announcement gives the writer no right to change it: he fails at taking it
  // down here and at rewording it next.
  for (const by of [writer, editor]) await expect(change(by, 'active = false')).rejects.toMatchObject(refused)
  for (const by of [writer, publisher]) await expect(change(by, "title = 'X'")).rejects.toMatchObject(refused)
  expect([await change(editor, "title = 'Better'"), await change(publisher, 'active = false')]).toMatchObject([
    [{}],
    [{}],
  ])
})

test('the amount of a gift is kept for nobody, and a right to greeting cards publishes nothing else', async () => {
  const decorator = await hire('decorator', grants('celebrations.templates'))
  // Sends an amount of 5000 each time. RETURNING gives the row as it was stored, so a null shows
  // that the amount was dropped on the way in and not merely hidden from readers.
  const occasion = (by: User, template: string | null) =>
    by.query(
      `insert into milestones (kind, title, template_key, amount) values ('personal', 'Wedding', $1, 5000)
       returning amount`,
      [template],
    )
  expect([await occasion(owner, null), await occasion(decorator, 'eid')]).toEqual([
    [{ amount: null }],
    [{ amount: null }],
  ])
  // An update must not bring the amount back either. The check asks the database directly instead
  // of through a caller, so it doesn't depend on what a caller is allowed to see.
  await owner.query('update milestones set amount = 1')
  expect(await db.query('select from milestones where amount is not null')).toMatchObject({ rows: [] })
  // The same insert went through with the template 'eid', so the decorator's right hangs on the
  // template key. He can't clear the key afterwards either, which would turn a card into an
  // ordinary milestone.
  await expect(occasion(decorator, null)).rejects.toMatchObject(refused)
  await expect(decorator.query('update milestones set template_key = null')).rejects.toMatchObject(refused)
})

test('the cards hold occasions whole, as the hub draws them', async () => {
  // Another owner, since `toMatchObject` compares the length of arrays: the weddings that the test
  // before stored for the shared owner would be too many.
  const reader = await newOwner(db)
  await reader.query(
    "insert into milestones (kind, occasion, title, event_date) values ('personal', 'marriage', 'Wedding', '2026-05-01')",
  )
  const [{ cards }] = await reader.query<{ cards: object }>('select hub_cards() as cards')
  expect(cards).toMatchObject({ milestones: [{ title: 'Wedding', occasion: 'marriage', event_date: '2026-05-01' }] })
})

test('the cards tell each person of the open positions, and few of the salary', async () => {
  const manager = await hire('manager', { approvals: ['warehouse'] })
  const recruiter = await hire('recruiter', { approvals: ['hr'] })
  const seller = await hire('seller')
  // In the name of somebody else, who would see the salary.
  await manager.query(
    `insert into hiring_requests (department, job_title, target_salary, status, requested_by_id)
     values ('Stores', 'Keeper', 6000, 'pending_hr', $1)`,
    [`manager ${owner.id}`],
  )
  // Reduces the cards to pairs of title and salary. A null salary means that the position is shown
  // and its pay withheld.
  const positions = async (by: User) => {
    const [{ cards }] = await by.query<{
      cards: { vacancies: { job_title: string; target_salary: number | null }[] }
    }>('select hub_cards() as cards')
    return cards.vacancies.map(({ job_title, target_salary }) => [job_title, target_salary])
  }
  // While the request is pending it is no vacancy, not even for the recruiter who decides on it.
  expect(await positions(recruiter)).toEqual([])
  await recruiter.query("update hiring_requests set status = 'approved', jd_pdf = 'data:application/pdf;base64,AA'")
  expect([await positions(manager), await positions(recruiter), await positions(seller)]).toEqual([
    [['Keeper', 6000]],
    [['Keeper', 6000]],
    [['Keeper', null]],
  ])
  // A position is shown within its own company only, so another owner gets an empty list and no
  // error.
  expect(await positions(await newOwner(db))).toEqual([])
  // Two days back is already past in Riyadh, whichever day the session's own time zone makes of
  // `current_date`.
  await owner.query('update hiring_requests set closing_date = current_date - 2')
  expect(await positions(seller)).toEqual([])
})

test('a request for somebody new is rejected with a reason', async () => {
  const recruiter = await hire('decider', { approvals: ['hr'] })
  const [{ id }] = await recruiter.query<{ id: string }>(
    "insert into hiring_requests (department, job_title, status) values ('Stores', 'Driver', 'pending_hr') returning id",
  )
  // `returning id` matters here: an update that row rules filter out raises nothing and gives an
  // empty list, which the comparison below would catch.
  const reject = (reason: string) =>
    recruiter.query(
      "update hiring_requests set status = 'rejected', rejection_reason = $1 where id = $2 returning id",
      [reason, id],
    )
  // A reason of one blank counts as none. The failed statement changes nothing, so the same
  // request can still be rejected properly afterwards.
  await expect(reject(' ')).rejects.toThrow('vacancy_reason')
  expect(await reject('No budget')).toEqual([{ id }])
})

test('a position keeps who rejected it first, and why, when a colleague does so too', async () => {
  const [{ id }] = await owner.query(
    `insert into hiring_requests (department, job_title, status) values ('Stores', 'Driver', 'pending_hr') returning id`,
  )
  // The second rejection must go through without an error and yet leave the first one's words.
  // Each name is sent as decider and as reason, so a mix of the two people would show.
  for (const name of ['quick', 'slow']) {
    const recruiter = await hire(name, { approvals: ['hr'] })
    await recruiter.query(
      "update hiring_requests set status = 'rejected', decided_by = $2, rejection_reason = $2 where id = $1",
      [id, name],
    )
  }
  expect(await owner.query('select decided_by, rejection_reason from hiring_requests where id = $1', [id])).toEqual([
    { decided_by: 'quick', rejection_reason: 'quick' },
  ])
})

test('a request for somebody new tells who asked, the owner too', async () => {
  const manager = await hire('asker', { approvals: ['warehouse'] })
  // Both callers send the name 'Owner'. What comes back is the server's own: the Arabic word for
  // the owner, and the employee's name for the manager.
  const ask = (by: User) =>
    by.query(
      `insert into hiring_requests (department, job_title, status, requested_by_name)
       values ('Stores', 'Driver', 'pending_hr', 'Owner') returning requested_by_name as name`,
    )
  expect([await ask(owner), await ask(manager)]).toEqual([[{ name: 'المالك' }], [{ name: 'asker' }]])
})

test('people apply for positions that are open', async () => {
  const recruiter = await hire('interviewer', { approvals: ['hr'] })
  const friend = await hire('friend')
  // Opens a position that closes the given number of days from today and lets a friend apply for
  // it. Today is taken in Riyadh, so '0' also means today in the hours when the date in UTC is
  // still the day before.
  const apply = async (status: string, closes: string) => {
    const [{ id }] = await recruiter.query<{ id: string }>(
      `insert into hiring_requests (department, job_title, status, closing_date)
       values ('Stores', 'Keeper', $1, (now() at time zone 'Asia/Riyadh')::date + $2::integer) returning id`,
      [status, closes],
    )
    return friend.query("insert into job_applications (hiring_id, applicant_name) values ($1, 'Ali')", [id])
  }
  // The closing date itself still counts as open.
  await apply('approved', '0')
  // Each case breaks one condition alone: the first is approved but closed yesterday, the other
  // two close tomorrow but have the wrong status.
  for (const [status, closes] of [
    ['approved', '-1'],
    ['pending_hr', '1'],
    ['closed', '1'],
  ])
    await expect(apply(status, closes)).rejects.toThrow('vacancy_not_open')
})

test('a greeting card that could not be drawn is not stored: it would take the hub from everybody', async () => {
  const publish = (data: unknown) =>
    owner.query(
      "insert into milestones (kind, title, template_key, template_data) values ('personal', 'Eid', 'eid', $1)",
      [JSON.stringify(data)],
    )
  // A null message is accepted, whereas a number, a list, or a bare string in place of the object
  // is refused below.
  await publish({ name: 'Sara', message: null })
  for (const data of [{ name: 5 }, { message: ['a'] }, 'text'])
    await expect(publish(data)).rejects.toThrow('template_data')
})

// Each row of a sheet stands or falls alone, and refusals come back as data instead of an error.
// In the last sheet 'h-1 ' is refused although its name is new, as it equals the first row's H-1
// apart from case and a blank.
test('a spreadsheet changes the directory only as far as its sender may, and says how much was refused', async () => {
  const head = await hire('head', grants('directory.manage_department'), { department: 'Sales' })
  const clerk = await hire('clerk', grants('directory.view'), { department: 'Stores' })
  await hire('colleague', {}, { department: 'Sales' })
  await hire('unplaced')
  // For the head of Sales the first, third and fourth rows go through: a colleague of his
  // department, somebody without a department, and a new person for Sales. The two that concern
  // Stores and the unknown id fail.
  const rows = [
    { id: `colleague ${owner.id}`, phone: '0501234567', salary: 9000 },
    { id: `clerk ${owner.id}`, phone: '0501234567' },
    { id: `unplaced ${owner.id}`, department: 'Sales' },
    { id: `new ${owner.id}`, name: 'New', department: 'Sales', salary: 9000 },
    { id: `other ${owner.id}`, name: 'Other', department: 'Stores' },
    { id: 'nobody', phone: '0501234567' },
  ]
  // Ids are a short name, a blank and the owner's id, so the part before the first blank is enough
  // to name a failed row.
  const send = async (by: User, sent: object[] = rows) => {
    const [{ told }] = await by.query<{ told: { saved: number; failed: { id: string; message: string }[] } }>(
      'select import_directory($1) as told',
      [JSON.stringify(sent)],
    )
    return { ...told, failed: told.failed.map(({ id }) => id.split(' ')[0]) }
  }
  // The right to view saves nothing, not even the clerk's own phone number.
  expect(await send(clerk)).toMatchObject({ saved: 0, failed: { length: 6 } })
  const failed = ['clerk', 'other', 'nobody']
  // Sent twice with the same result: the person whom the first run added must count as saved in
  // the second and not fail as a duplicate.
  expect(await send(head)).toEqual({ saved: 3, failed })
  // Its answer was lost.
  expect(await send(head)).toEqual({ saved: 3, failed })
  // Another company adds what it can to its own directory.
  expect(await send(await newOwner(db))).toMatchObject({ saved: 1, failed: { length: 5 } })
  // The salary of 9000 is left out while the rest of the row is saved. The clerk's phone and the
  // person for Stores would turn up here too if they had been stored.
  expect(
    await owner.query(
      `select name, phone, salary::int, directory_updated_by as by, has_login from employees
       where phone <> '' or name in ('New', 'Other') order by name`,
    ),
  ).toEqual([
    { name: 'New', phone: null, salary: 0, by: 'head', has_login: false },
    { name: 'colleague', phone: '0501234567', salary: 0, by: 'head', has_login: true },
  ])

  // The page can't say who changed it: it would take the signature of a colleague for a change of the same field.
  await head.query("update employees set office = 'B-12', directory_updated_by = 'Somebody' where name = 'colleague'")
  // The change itself was accepted, but the signature is the caller's and not the one he sent.
  expect(await owner.query("select directory_updated_by as by from employees where office = 'B-12'")).toEqual([
    { by: 'head' },
  ])

  // Only codes tell namesakes apart.
  expect(
    await send(owner, [
      { id: `first ${owner.id}`, name: 'Huda', employee_code: 'H-1' },
      { id: `second ${owner.id}`, name: 'Huda', employee_code: 'H-2' },
      { id: `third ${owner.id}`, name: 'Huda' },
      { id: `fourth ${owner.id}`, name: 'Nada', employee_code: 'h-1 ' },
    ]),
  ).toEqual({ saved: 2, failed: ['third', 'fourth'] })
})
