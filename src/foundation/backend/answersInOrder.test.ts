/*
 * Settles questions by hand in a chosen order, so that no timer or request is needed.
 */
import { expect, test } from 'vitest'
import { answersInOrder } from './answersInOrder'

const FAILED = true

test('a slow answer counts until a later one came, or nobody waits for it any more', () => {
  const { ask, forget } = answersInOrder()
  const [first, second, third] = [ask(), ask(), ask()]
  // The third answer moves the mark to 3, so turn 2 comes too late.
  expect([first(!FAILED), third(!FAILED), second(!FAILED)]).toEqual([true, true, false])
  const fourth = ask()
  forget()
  // forget() took turn 5 for itself, which outdates turn 4.
  expect(fourth(!FAILED)).toBe(false)
  expect(ask()(!FAILED)).toBe(true)
})

test('a failure is told once no later question can make up for it, or when the next one fails too', () => {
  const { ask } = answersInOrder()
  const [first, second] = [ask(), ask()]
  expect([first(FAILED), second(FAILED)]).toEqual([false, true])
  const [third, fourth] = [ask(), ask()]
  expect([third(!FAILED), fourth(!FAILED)]).toEqual([true, true])
  // A dead line on which every question is asked before the last one failed.
  const [fifth, sixth, seventh] = [ask(), ask(), ask()]
  // Turn 6 still has turn 7 ahead, but it is the second failure running.
  expect([fifth(FAILED), sixth(FAILED)]).toEqual([false, true])
  expect(seventh(!FAILED)).toBe(true)
})
