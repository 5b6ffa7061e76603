import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'
import { addProject, addTask } from './projects'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('two who each add a dependency at the same moment close no circle together', async () => {
  const owner = await newOwner(db)
  const project = await addProject(owner, 'A')
  for (let round = 0; round < 20; round++) {
    const [first, second] = [await addTask(owner, project), await addTask(owner, project)]
    const wait = (id: string, awaited: string) =>
      owner.query('update project_tasks set depends_on = $2 where id = $1', [id, [awaited]])
    const saved = await Promise.allSettled([wait(first, second), wait(second, first)])
    expect(saved.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  }
})
