import { expect, test } from 'vitest'
import { openDatabase } from './database'
import { inTurns } from './inTurns'

test('an answer leaves before the next question stops the process, also after a refusal', async () => {
  const db = await openDatabase()
  const order: string[] = []
  const { query } = inTurns(db)
  const leaves = (name: string) => () => setImmediate(() => order.push(`${name} has left`))
  await Promise.all([
    query('select 1').then(leaves('the first')),
    query('select 1 / 0').catch(leaves('the refusal')),
    query('select 3').then(() => order.push('the last is worked out')),
  ])
  expect(order).toEqual(['the first has left', 'the refusal has left', 'the last is worked out'])
  await db.close()
})
