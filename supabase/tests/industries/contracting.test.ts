import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { ProgressCertificate } from '../../../src/foundation/backend/schema'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
let project: string
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  project = `project ${owner.id}`
  await owner.query("insert into projects (id, code, name) values ($1, 'P1', 'Tower')", [project])
  await owner.query(
    `insert into con_boq_items (id, project_id, code, description, qty, unit_price)
     values ($1 || 'a', $2, 'A', 'Walls', 100, 10), ($1 || 'b', $2, 'B', 'Doors', 3, 0.333)`,
    [owner.id, project],
  )
})
afterAll(() => db.close())

const claim = (done: Record<string, unknown>, more: object = {}) => ({
  ...{ id: crypto.randomUUID(), project_id: project, cert_date: '2026-05-01', retention_pct: 10, advance_recovery: 0 },
  lines: Object.entries(done).map(([item, this_qty]) => ({ boq_id: owner.id + item, this_qty })),
  ...more,
})
async function save(certificate: object, user = owner): Promise<ProgressCertificate> {
  const [{ saved }] = await user.query<{ saved: ProgressCertificate }>(
    'select to_jsonb(save_certificate($1)) as saved',
    [certificate],
  )
  return saved
}
const move = (id: string, status: string, user = owner) => user.query('select move_certificate($1, $2)', [id, status])
async function approved(done: Record<string, unknown>) {
  const certificate = await save(claim(done))
  await move(certificate.id, 'approved')
  return certificate
}

test('a certificate is priced by the contract, whatever the page sends, and stored once', async () => {
  const sent = claim({ a: 40.0004, b: 1 }, { advance_recovery: 20, gross: 9999, net: 9999, status: 'paid', no: null })
  sent.lines[0] = { ...sent.lines[0], unit_price: 1 } as never
  const saved = await save(sent)
  expect(saved).toMatchObject({ no: 1, status: 'draft', gross: 400.33, vat: 60.05, retention: 40.03, net: 400.35 })
  expect(saved.lines.map(line => [line.code, line.unit_price, line.this_qty])).toEqual([
    ['A', 10, 40],
    ['B', 0.333, 1],
  ])
  expect((await save(sent)).no).toBe(1)
  await expect(save({ ...sent, retention_pct: 0 })).rejects.toThrow('saved_before')
  expect((await save(claim({ a: 1 }))).no).toBe(2)
})

test.each([
  ['more than the contract', { a: 100.001 }, {}, 'certificate_over_contract'],
  ['a part that another certificate claims', { a: 40.001 }, {}, 'certificate_over_contract'],
  ['less than nothing', { a: -1 }, {}, 'certificate_over_contract'],
  ['no number', { a: 'NaN' }, {}, 'certificate_over_contract'],
  ['an item of another contract', { x: 1 }, {}, 'certificate_unknown_item'],
  ['nothing', {}, {}, 'certificate_empty'],
  ['less than was paid in advance', { a: 1 }, { advance_recovery: 10.51 }, 'certificate_below_zero'],
  ['with more retained than there is', { a: 1 }, { retention_pct: 100.5 }, 'retention_pct'],
])('nobody claims %s', async (_, done, more, refusal) => {
  await approved({ a: 60 })
  await expect(save(claim(done, more))).rejects.toThrow(refusal)
  expect((await save(claim({ a: 40 }))).no).toBe(2)
})

test('an edited draft is priced anew, and approved with what was saved', async () => {
  const draft = await save(claim({ a: 10 }))
  await owner.query("update con_boq_items set unit_price = 20 where code = 'A'")
  await move(draft.id, 'approved')
  const other = await save(claim({ a: 90 }))
  const edited = await save({ ...claim({ a: 30 }), id: other.id, no: other.no })
  expect([draft.gross, other.gross, edited.gross, edited.no]).toEqual([100, 1800, 600, 2])
  // Neither once it was approved, nor once a colleague deleted it.
  await expect(save({ ...claim({ a: 1 }), id: draft.id, no: 1 })).rejects.toThrow('certificate_moved')
  await owner.query('select delete_certificate($1)', [other.id])
  await expect(save({ ...claim({ a: 1 }), id: other.id, no: 2 })).rejects.toThrow('certificate_moved')
})

test('two who edit one draft undo nothing of each other', async () => {
  const draft = await save(claim({ a: 5 }))
  const edit = (form: string, a: number, follows = draft.edition) =>
    save({ ...claim({ a }), id: draft.id, no: draft.no, edition: form, follows })
  await edit('hers', 50)
  // After a lost answer she goes on with her own form.
  expect(await edit('hers', 60)).toMatchObject({ gross: 600 })
  await expect(edit('his', 5)).rejects.toThrow('changed_meanwhile')
  expect(await edit('his', 7, 'hers')).toMatchObject({ gross: 70 })
})

test('what an approved certificate claims stays in the contract; a draft holds nothing', async () => {
  const draft = await save(claim({ a: 1, b: 1 }))
  await owner.query("update con_boq_items set qty = 4 where code = 'B'")
  await owner.query("delete from con_boq_items where code = 'B'")
  await expect(move(draft.id, 'approved')).rejects.toThrow('certificate_unknown_item')
  await approved({ a: 1 })
  for (const change of [
    "update con_boq_items set unit_price = 1 where code = 'A'",
    "delete from con_boq_items where code = 'A'",
  ]) {
    await expect(owner.query(change)).rejects.toThrow('item_certified')
  }
})

test('items stand as people number them, in the contract and on a certificate', async () => {
  await owner.query(
    `insert into con_boq_items (id, project_id, code, description, qty, unit_price)
     select $1 || code, $2, code, 'Work', 1, 1 from unnest('{10,2,1.10,1.9,1}'::text[]) as code`,
    [owner.id, project],
  )
  const [{ contract }] = await owner.query<{ contract: { items: { code: string }[] } }>(
    'select project_contract($1) as contract',
    [project],
  )
  const order = ['1', '1.9', '1.10', '2', '10']
  expect(contract.items.map(({ code }) => code)).toEqual([...order, 'A', 'B'])
  const { lines } = await save(claim({ 10: 1, 1: 1, '1.10': 1, 2: 1, '1.9': 1 }))
  expect(lines.map(line => line.code)).toEqual(order)
})

test('an approved certificate is final: nobody deletes it, or writes one past the procedures', async () => {
  const { id } = await approved({ a: 1 })
  await expect(owner.query('select delete_certificate($1)', [id])).rejects.toThrow('certificate_moved')
  for (const write of ["update con_certificates set status = 'draft'", 'delete from con_certificates']) {
    await expect(owner.query(write)).rejects.toMatchObject({ code: '42501' })
  }
})

test('only who approves for finance and has the view writes, and nobody for another company', async () => {
  const { id } = await save(claim({ a: 1 }))
  const refused = { code: '42501' }
  for (const permissions of [{ views: ['contracting'] }, { approvals: ['finance'] }]) {
    const clerk = await newStaff(db, owner, { permissions })
    await expect(save(claim({ a: 1 }), clerk)).rejects.toMatchObject(refused)
    await expect(move(id, 'approved', clerk)).rejects.toMatchObject(refused)
    await expect(clerk.query('select delete_certificate($1)', [id])).rejects.toMatchObject(refused)
    await expect(clerk.query('update con_boq_items set qty = 1')).rejects.toMatchObject(refused)
  }
  const stranger = await newOwner(db)
  await expect(move(id, 'approved', stranger)).rejects.toThrow('certificate_moved')
  await stranger.query('select delete_certificate($1)', [id])
  await expect(save(claim({ a: 1 }), stranger)).rejects.toThrow('certificate_unknown_item')
  const [{ contract }] = await stranger.query<{ contract: object }>('select project_contract($1) as contract', [
    project,
  ])
  expect(contract).toEqual({ items: [], certificates: [] })
  expect(await owner.query('select status from con_certificates')).toEqual([{ status: 'draft' }])
})

test('what projects are worth by their contracts is read where they are managed or measured', async () => {
  await save(claim({ a: 1 }))
  const read = async (views: string[]) => {
    const clerk = await newStaff(db, owner, { permissions: { views } })
    const rows = await clerk.query('select 1 from con_boq_items union all select 1 from con_certificates')
    return [
      rows.length > 0,
      ...(await Promise.all(
        ['contracts_board()', `project_contract('${project}')`].map(call =>
          clerk.query(`select ${call}`).then(
            () => true,
            () => false,
          ),
        ),
      )),
    ]
  }
  expect(await read(['sales', 'hr'])).toEqual([false, false, false])
  for (const view of ['contracting', 'projects']) expect(await read([view])).toEqual([true, true, true])
})

test('the board counts what is certified, owed and collected; cancelled projects leave it, their claims stay', async () => {
  await owner.query("insert into projects (id, code, name) values ($1, 'P0', 'Drafts only')", [`other ${owner.id}`])
  const { id } = await approved({ a: 25 })
  await save(claim({ a: 5 }))
  const board = async () =>
    (
      await owner.query<{ board: { projects: object[]; certificates: object[] } }>('select contracts_board() as board')
    )[0].board
  const sums = { contract: 1001, certified: 250, retentionHeld: 25, certificates: 1 }
  expect((await board()).projects).toEqual([
    expect.objectContaining({ code: 'P1', ...sums, receivable: 262.5, collected: 0 }),
  ])
  await move(id, 'paid')
  expect((await board()).projects).toEqual([expect.objectContaining({ ...sums, receivable: 0, collected: 262.5 })])
  await owner.query("update projects set status = 'cancelled' where code = 'P1'")
  expect(await board()).toMatchObject({ projects: [], certificates: [{ project: null, status: 'paid', net: 262.5 }] })
})
