import { expect, test } from 'vitest'
import { answersInOrder } from './answersInOrder'

test('a slow answer counts until a later one came, or nobody waits for it any more', () => {
  const { ask, forget } = answersInOrder()
  const [first, second, third] = [ask(), ask(), ask()]
  expect([first(), third(), second()]).toEqual([true, true, false])
  const fourth = ask()
  forget()
  expect(fourth()).toBe(false)
  expect(ask()()).toBe(true)
})
