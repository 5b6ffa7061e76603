/*
 * Tries what convert_lead makes of a lead, and what closed leads, finished tasks and closed deals
 * still accept. Rows go in through add, conversions through convert, and a refusal shows as a
 * rejected promise with the server's error word. The tests share one database but get a new owner
 * before each, so a count such as one row in customers holds because an owner's queries see his
 * own company's rows.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

interface Row {
  id: string
  [column: string]: unknown
}

/**
 * The keys of values become the column list and the values go along as $1, $2 and so on, so a
 * column left out gets its default from the database. The default user is looked up at each call
 * and is thus the owner of the running test.
 */
async function add(table: string, values: object, user = owner): Promise<Row> {
  const names = Object.keys(values)
  const places = names.map((_, at) => `$${at + 1}`)
  const [row] = await user.query<Row>(
    `insert into ${table} (${names}) values (${places}) returning *`,
    Object.values(values),
  )
  return row
}
/**
 * The answer brings the lead and the customer together, as they stand after the call.
 */
const convert = async (id: string, user = owner) =>
  (await user.query<{ answer: { lead: Row; customer: Row } }>('select convert_lead($1) as answer', [id]))[0].answer

test('a lead becomes a customer and is closed with it, once, whoever presses again', async () => {
  const { id } = await add('crm_leads', {
    ...{ name: 'Sara', company: ' Noor Trading ', phone: '0501234567', email: 's@noor.sa', status: 'qualified' },
    next_follow_up: '2026-01-01',
  })
  const first = await convert(id)
  expect(first).toMatchObject({
    lead: { status: 'won', customer_id: first.customer.id, converted_at: expect.any(String), next_follow_up: null },
    customer: { name: 'Noor Trading', company_name: 'Noor Trading', phone: '0501234567', account_type: 'cash' },
  })
  // Pressing again gives the very same answer, converted_at included, so a repeated call neither
  // writes the lead anew nor adds a second customer.
  expect(await convert(id)).toEqual(first)
  expect(await owner.query('select from customers')).toHaveLength(1)

  // From then on it stays so, but for the campaign that brought it.
  await expect(owner.query("update crm_leads set status = 'new'")).rejects.toThrow('already_closed')
  await expect(owner.query('delete from crm_leads')).rejects.toThrow('already_closed')
  // The campaign is the one column tried here that a won lead still lets its owner change.
  const { id: campaign } = await add('marketing_campaigns', { name: 'Spring', channel: 'sms' })
  await owner.query('update crm_leads set campaign_id = $1', [campaign])

  // Without a company the lead's own name becomes the customer's, and company_name stays null.
  const alone = await convert((await add('crm_leads', { name: 'Ali' })).id)
  expect(alone.customer).toMatchObject({ name: 'Ali', company_name: null, account_type: 'cash' })
})

// A row holds the lead's fields, laid over the name Sara, then the customer who is there
// beforehand, and whether the two count as one. 0501234567 and +966 50 123-4567 agree in their
// last nine digits, 501234567. 123456 also ends 0500123456, but is too short to prove anything. A
// contact's name counts when the lead has no company, otherwise the company's name does.
test.each([
  ['the name in other letters', { company: ' al AMAL ' }, { name: 'Al Amal ' }, true],
  ['the name with other blanks', { company: 'Al  Amal' }, { name: 'Al Amal' }, true],
  ['the name of a contact without a company', { name: 'al amal' }, { name: 'Al Amal' }, true],
  ['a phone with the country code', { phone: '0501234567' }, { name: 'A', phone: '+966 50 123-4567' }, true],
  ['a phone too short to tell', { phone: '123456' }, { name: 'A', phone: '0500123456' }, false],
  ['the contact of another company', { name: 'Al Amal', company: 'Noor' }, { name: 'Al Amal' }, false],
  ['nothing alike', {}, { name: 'A' }, false],
])('%s: known %s %s → %s', async (_, lead, customer, known) => {
  const { id } = await add('customers', customer)
  const { id: leadId } = await add('crm_leads', { name: 'Sara', ...lead })
  const answer = await convert(leadId)
  // For a known customer the answer names him but leaves the lead unlinked, so both comparisons
  // are true. Otherwise a new customer is made and linked, and both are false.
  expect([answer.customer.id === id, answer.lead.customer_id === null]).toEqual([known, known])
  expect(await owner.query('select from customers')).toHaveLength(known ? 1 : 2)
})

test('a lead whose company is a customer already is won by naming that customer, and no other', async () => {
  const { id: known } = await add('customers', { name: 'Al Amal' })
  const { id: other } = await add('customers', { name: 'Noor' })
  const { id } = await add('crm_leads', { name: 'Sara', company: 'Al Amal' })
  const link = async (customer: string) =>
    (await owner.query<{ answer: unknown }>('select convert_lead($1, $2) as answer', [id, customer]))[0].answer
  // Naming Noor wins nothing: the lead comes back still new, together with Al Amal, the customer
  // who does match.
  expect(await link(other)).toMatchObject({ lead: { status: 'new', customer_id: null }, customer: { id: known } })
  const won = { lead: { status: 'won', customer_id: known }, customer: { id: known } }
  expect(await link(known)).toMatchObject(won)
  // Repeating the link is harmless, as it is for a plain conversion.
  expect(await link(known)).toMatchObject(won)
  expect(await owner.query('select from customers')).toHaveLength(2)
})

test('nobody converts what is lost, of another company, or without the right, nor wins a lead by hand', async () => {
  const { id } = await add('crm_leads', { name: 'Sara' })
  const marketer = await newStaff(db, owner, { permissions: { views: ['marketing'] } })
  await expect(convert(id, marketer)).rejects.toThrow('not_allowed')
  // For the owner of another company the lead is refused with already_closed, not with
  // not_allowed.
  await expect(convert(id, await newOwner(db))).rejects.toThrow('already_closed')
  // Setting the status, the customer or both by hand fails, on update as on insert. Some of these
  // may break a check constraint and others the rule for closed leads, so either error will do.
  // The statement itself is passed along as the message for a failure.
  for (const forged of [
    "update crm_leads set status = 'won'",
    "update crm_leads set status = 'won', customer_id = 'x'",
    "update crm_leads set customer_id = 'x'",
    "insert into crm_leads (name, status, customer_id) values ('x', 'won', 'x')",
  ]) {
    await expect(owner.query(forged), forged).rejects.toThrow(/already_closed|check/)
  }
  // Losing a lead by hand is allowed, unlike winning it, and closes it to conversion too.
  await owner.query("update crm_leads set status = 'lost'")
  await expect(convert(id)).rejects.toThrow('already_closed')
  expect(await owner.query('select from customers')).toEqual([])
})

test('what is done stays done, and a closed deal keeps its end', async () => {
  await add('crm_tasks', { title: 'Call', due_date: '2026-01-01' })
  await owner.query("update crm_tasks set status = 'done', done_at = now()")
  // Sent once more, because the answer was lost.
  await owner.query("update crm_tasks set status = 'done', done_at = now()")
  // Once the task is done, neither its date nor its existence can change.
  for (const late of ["update crm_tasks set due_date = '2026-02-01'", 'delete from crm_tasks']) {
    await expect(owner.query(late)).rejects.toThrow('already_closed')
  }

  const { id } = await add('crm_deals', { customer_name: 'Noor', stage: 'negotiation' })
  await owner.query("update crm_deals set stage = 'won', outcome = 'lost'")
  // The stage is won before and after, so what is refused here is the change of outcome from lost
  // to won.
  await expect(owner.query("update crm_deals set stage = 'won', outcome = 'won'")).rejects.toThrow('already_closed')

  const log = (contact: string, by = owner) =>
    by.query('select log_deal_interaction($1, $2, $3)', [id, { id: contact, type: 'call', note: '' }, '2026-03-01'])
  // The second b is a repetition with the same id and is kept once. Later entries go in front,
  // which gives b, a.
  for (const contact of ['a', 'b', 'b']) await log(contact)
  // A stranger's call resolves without an error, yet his c must not show up in the list below.
  await log('c', await newOwner(db))
  await expect(log('c', await newStaff(db, owner, { permissions: { views: ['sales'] } }))).rejects.toThrow(
    'not_allowed',
  )
  const [{ interactions }] = await owner.query<{ interactions: Row[] }>('select interactions from crm_deals')
  expect(interactions.map(({ id }) => id)).toEqual(['b', 'a'])
})

test('who is followed up is called at his own number, whoever else has his name', async () => {
  // Each pair is a customer's id and his phone. The owner's id is part of it because customers of
  // other tests stay in the same database.
  const ids = ['0501', '0502', '0503'].map(phone => [`${phone} ${owner.id}`, phone])
  for (const [id, phone] of ids) await add('customers', { id, phone, name: 'Noor' })
  // The first customer gets no task, so his number must be absent from the answer although he has
  // the same name.
  for (const [customer_id] of ids.slice(1))
    await add('crm_tasks', { title: 'Call', due_date: '2026-01-01', customer_id, customer_name: 'Noor' })
  // The third customer's task still says Noor while the register now says Noor Trading, so his
  // phone can be found by the id but not by the name.
  await owner.query("update customers set name = 'Noor Trading' where id = $1", [ids[2][0]])
  const [{ phones }] = await owner.query('select follow_up_phones() as phones')
  expect(phones).toEqual(Object.fromEntries(ids.slice(1)))
})
