import { expect, test } from 'vitest'
import { proposals } from './proposals'

test('another choice replaces what was proposed, and leaves what somebody typed', () => {
  const propose = proposals()
  const first = {
    salary: '',
    allowances: 0,
    ...propose({ salary: '', allowances: 0 }, { salary: 5000, allowances: 900 }),
  }
  expect(first).toEqual({ salary: 5000, allowances: 900 })
  const typed = { ...first, salary: 5500 }
  expect(propose(typed, { salary: 3000, allowances: 0 })).toEqual({ allowances: 0 })
})
