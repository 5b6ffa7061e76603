/*
 * Runs SQL against a test database as different users, to check that a company's owner can write
 * to a finance section only while an operator's approval of its unlock request stands. The
 * database and the operator are created once and shared, while each test makes its own owners, so
 * a request left by one test does not collide with the next. A request starts as pending, an
 * operator decides it, and the owner's writes then show whether the section is open.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOperator, newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let operator: User
beforeAll(async () => {
  db = await testDatabase()
  operator = await newOperator(db)
})
afterAll(() => db.close())

/**
 * With null as $2, coalesce files the request under the caller's own tenant; an explicit id lets a
 * test try to file it for another company.
 */
const ASK = `insert into unlock_requests
  (feature, requester_name, requester_title, requester_id_number, letter_version, letter_text, status, tenant_id)
  values ('approval_limits', 'Ali bin Saad', 'CEO', '1234567890', '1', 'Letter', $1, coalesce($2, app.tenant_id()))`
const LIMIT = "insert into approval_limits (dept, max_amount) values ('finance', 5000)"
/**
 * Returning the feature shows that a row was really updated, since an update that matches nothing
 * succeeds with an empty result.
 */
const DECIDE = 'update unlock_requests set status = $1 where tenant_id = $2 returning feature'

test('only the operators open a locked section', async () => {
  const owner = await newOwner(db)
  await expect(owner.query(ASK, ['approved', null])).rejects.toMatchObject({ code: '42501' })
  // Three million characters in the title; 23514 is a check constraint violation, so the size is
  // refused by the table itself.
  const endless = ASK.replace("'CEO'", "repeat('CEO', 1000000)") // in the list of all companies' requests
  await expect(owner.query(endless, ['pending', null])).rejects.toMatchObject({ code: '23514' })
  await owner.query(ASK, ['pending', null])
  // The pending request exists by now, so 42501 (insufficient privilege) is about who decides, not
  // about a missing row.
  await expect(owner.query(DECIDE, ['approved', owner.id])).rejects.toMatchObject({ code: '42501' })
  await expect(owner.query(LIMIT)).rejects.toThrow('section_locked')
  expect(await operator.query(DECIDE, ['approved', owner.id])).toEqual([{ feature: 'approval_limits' }])
  await owner.query(LIMIT)
  // Approval covers one feature: with approval_limits open, chart_accounts still refuses.
  await expect(
    owner.query("insert into chart_accounts (code, name_ar, kind) values ('5900', 'أخرى', 'expense')"),
  ).rejects.toThrow('section_locked')
})

test('an opened section is closed to other companies, to colleagues, and once it was withdrawn', async () => {
  const [owner, other] = [await newOwner(db), await newOwner(db)]
  const colleague = await newStaff(db, owner, { permissions: { journal: 'edit' } })

  await expect(colleague.query(ASK, ['pending', null])).rejects.toMatchObject({ code: '42501' })
  await expect(other.query(ASK, ['pending', owner.id])).rejects.toMatchObject({ code: '42501' })
  await owner.query(ASK, ['pending', null])
  await operator.query(DECIDE, ['approved', owner.id])
  await owner.query(LIMIT)
  // The section is open here, so the refusal comes from the colleague's permissions, which cover
  // just the journal.
  await expect(colleague.query('update approval_limits set max_amount = 1e9')).rejects.toThrow('not_allowed')
  await expect(other.query(LIMIT)).rejects.toThrow('section_locked')

  // Nor would a second request keep it open.
  await expect(owner.query(ASK, ['pending', null])).rejects.toMatchObject({ code: '23505' })
  await operator.query(DECIDE, ['revoked', owner.id])
  // Revoking also freezes rows written while the section was open.
  for (const write of ['update approval_limits set max_amount = 1e9', 'delete from approval_limits']) {
    await expect(owner.query(write)).rejects.toThrow('section_locked')
  }
  // Reading survives the lock, and 5000 shows that no refused update got through.
  expect(await colleague.query('select dept, max_amount::int from approval_limits')).toEqual([
    { dept: 'finance', max_amount: 5000 },
  ])
})

test('the operators read who is asking from the account, whatever the request says', async () => {
  const owner = await newOwner(db, { company_name: 'Najd' })
  await owner.query(
    `insert into unlock_requests (
       feature, requester_name, requester_title, requester_id_number, letter_version, letter_text, company_name, requester_email)
     values ('coa', 'Ali', 'CEO', '1234567890', '1', 'Letter', 'A bank', 'ceo@bank.test')`,
  )
  const read = 'select company_name, requester_email from unlock_requests where tenant_id = $1'
  expect(await operator.query(read, [owner.id])).toEqual([
    { company_name: 'Najd', requester_email: `${owner.id}@company.test` },
  ])
})

test('a decision holds only for the state that the operator saw, and changes nothing else', async () => {
  const owner = await newOwner(db)
  await owner.query(ASK, ['pending', null])
  // Each call sends a false decider and date, which the database must replace. The extra text is
  // spliced into the set list, so it has to begin with a comma.
  const decide = (status: string, more = '') =>
    operator.query(
      `update unlock_requests set status = $1, decided_by = null, decided_at = '2020-01-01' ${more} where tenant_id = $2`,
      [status, owner.id],
    )
  await expect(decide('revoked')).rejects.toThrow('request_changed')
  // A note of one space counts as no reason.
  await expect(decide('rejected', ", decision_note = ' '")).rejects.toThrow('rejection_needs_reason')
  const decided = { decided_by: operator.id, just_now: true, requester_name: 'Ali bin Saad' }
  const more = ", decision_note = ' Checked ', requester_name = 'Somebody else'"
  await decide('approved', more)
  // Once more, because the answer was lost.
  await decide('approved', more)
  // The age is computed in the database, so just_now is false if the 2020 date was stored.
  const stored = await operator.query(
    `select status, decided_by, decided_at > now() - interval '1 minute' as just_now, requester_name, decision_note
     from unlock_requests where tenant_id = $1`,
    [owner.id],
  )
  expect(stored).toEqual([{ ...decided, status: 'approved', decision_note: 'Checked' }])
  // Even 'approved' fails now, because its note differs from the stored one; the exact repeat
  // above passed.
  for (const late of ['approved', 'rejected', 'pending']) {
    await expect(decide(late, ", decision_note = 'Late'"), late).rejects.toThrow('request_changed')
  }
  await decide('revoked')
  await expect(decide('approved')).rejects.toThrow('request_changed')
})
