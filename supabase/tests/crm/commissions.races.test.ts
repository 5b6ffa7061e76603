import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'
import { creditSale, sell, setTarget } from './commissions'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('colleagues at the same moment draft a commission, take a return back and pay, each of them once', async () => {
  const owner = await newOwner(db)
  for (const period of ['2026-04', '2026-06', '2026-07']) await setTarget(owner, period, 'Ali', 0)
  const draft = (period: string) => owner.query('select * from draft_commissions($1, $2)', [period, 'Mona'])
  const sale = await sell(owner, 'Ali', '2026-04-10', 1000)
  const drafted = await Promise.all(Array.from({ length: 6 }, () => draft('2026-04')))
  expect(drafted.flat()).toHaveLength(1)

  await creditSale(owner, sale, '2026-05-01')
  await sell(owner, 'Ali', '2026-06-10', 3000)
  await sell(owner, 'Ali', '2026-07-10', 3000)
  await Promise.all([draft('2026-06'), draft('2026-07'), draft('2026-06'), draft('2026-07')])
  expect(
    await owner.query('select sum(taken_back)::int as back, sum(amount)::int as given from commission_statements'),
  ).toEqual([{ back: 20, given: 20 + 60 + 60 - 20 }])

  const [{ id }] = await owner.query<{ id: string }>("select id from commission_statements where period = '2026-04'")
  const decide = (status: string, by: string) => owner.query('select decide_commission($1, $2, $3)', [id, status, by])
  await decide('approved', 'Mona')
  const paid = await Promise.allSettled([
    ...['Mona', 'Huda', 'Omar'].map(by => decide('paid', by)),
    decide('cancelled', 'Mona'),
  ])
  expect(paid.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
})
