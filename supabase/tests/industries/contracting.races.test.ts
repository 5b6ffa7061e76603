import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

async function newContract() {
  const owner = await newOwner(db)
  const project = `project ${owner.id}`
  await owner.query("insert into projects (id, code, name) values ($1, 'P1', 'Tower')", [project])
  await owner.query(
    "insert into con_boq_items (id, project_id, code, description, qty, unit_price) values ($1, $2, 'A', 'Walls', 100, 10)",
    [owner.id, project],
  )
  const draft = async (at: number, this_qty: number) => {
    const certificate = { id: `${at} ${owner.id}`, project_id: project, cert_date: '2026-05-01', retention_pct: 10 }
    await owner.query('select save_certificate($1)', [{ ...certificate, lines: [{ boq_id: owner.id, this_qty }] }])
    return certificate.id
  }
  return { owner, draft }
}

test('certificates approved at once never claim more than the contract, and those drafted at once are numbered', async () => {
  const { owner, draft } = await newContract()
  const drafts = await Promise.all(Array.from({ length: 8 }, (_, at) => draft(at, 40)))
  const numbers = await owner.query('select no from con_certificates order by no')
  expect(numbers.map(({ no }) => no)).toEqual([1, 2, 3, 4, 5, 6, 7, 8])

  const approvals = await Promise.allSettled(
    drafts.map(id => owner.query("select move_certificate($1, 'approved')", [id])),
  )
  expect(approvals.filter(({ status }) => status === 'fulfilled')).toHaveLength(2)
})

test('an item is either changed or claimed', async () => {
  for (let turn = 0; turn < 6; turn++) {
    const { owner, draft } = await newContract()
    const id = await draft(0, 80)
    const both = await Promise.allSettled([
      owner.query("select move_certificate($1, 'approved')", [id]),
      owner.query('update con_boq_items set qty = 50'),
    ])
    expect(both.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  }
})
