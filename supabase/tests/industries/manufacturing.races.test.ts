import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
beforeAll(async () => {
  db = await realPostgres()
})
beforeEach(async () => {
  owner = await newOwner(db)
  await owner.query("insert into inventory (code, name, qty) values ('WOOD', 'Oak', 10), ('TABLE', 'Table', 0)")
})
afterAll(() => db.close())

const bill = (id: string, product_code: string, component_code: string) => ({
  ...{ id: `${id} ${owner.id}`, product_code, output_qty: 1, lines: [{ component_code, qty: 1 }] },
})
const numbers = [...Array(8).keys()]
const stored = (attempts: PromiseSettledResult<unknown>[]) => attempts.filter(({ status }) => status === 'fulfilled')

test('orders that start and end at the same moment all count in the stock, each once', async () => {
  const bom = bill('bom', 'TABLE', 'WOOD')
  await owner.query('select save_bom($1, true)', [bom])
  const ids = numbers.map(n => `${n} ${owner.id}`)
  await Promise.all(
    ids.map(id => owner.query('select save_production_order($1)', [{ id, bom_id: bom.id, qty_planned: 3 }])),
  )
  // Every one is sent twice, and there is wood for three.
  const starts = await Promise.all(
    [...ids, ...ids].map(id => owner.query("select start_production($1) -> 'order' ->> 'status' as status", [id])),
  )
  expect(new Set(starts.flat().map(({ status }) => status))).toEqual(new Set(['draft', 'in_progress']))
  expect(await owner.query("select qty::float from inventory where code = 'WOOD'")).toEqual([{ qty: 1 }])

  const finished = await Promise.allSettled(
    [...ids, ...ids].map(id => owner.query('select finish_production($1, 3)', [id])),
  )
  expect(stored(finished)).toHaveLength(6)
  expect(await owner.query("select qty::float from inventory where code = 'TABLE'")).toEqual([{ qty: 9 }])
})

test('two bills that would close a loop together are not both put into force', async () => {
  const both = [bill('a', 'TABLE', 'WOOD'), bill('b', 'WOOD', 'TABLE')]
  const saved = await Promise.allSettled(both.map(bom => owner.query('select save_bom($1, true)', [bom])))
  expect(stored(saved)).toHaveLength(1)
  // Versions count up, whoever else writes one.
  const drafts = numbers.map(n => bill(`${n}`, 'TABLE', 'WOOD'))
  await owner.query("update inventory set code = 'PINE' where code = 'WOOD'")
  await owner.query("insert into inventory (code, name) values ('WOOD', 'Beech')")
  await Promise.all(drafts.map(bom => owner.query('select save_bom($1, true)', [bom])))
  expect(await owner.query("select from mfg_boms where product_code = 'TABLE' and status = 'active'")).toHaveLength(1)
})
