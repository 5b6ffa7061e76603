import { expect, test } from 'vitest'
import { testTask as task } from './testTask'
import { tickPatch } from './tickPatch'

test('a tick that is taken back leaves stage and progress as they were, once', () => {
  const wrong = task('wrong', { stage: 'review', progress: 40 })
  const done = { ...wrong, ...tickPatch(wrong) }
  expect(done).toMatchObject({ status: 'done', stage: 'done', progress: 100 })
  expect({ ...done, ...tickPatch(done) }).toEqual(wrong)
  expect(tickPatch(done)).toEqual({ status: 'open', stage: 'doing', progress: 99 })
})
