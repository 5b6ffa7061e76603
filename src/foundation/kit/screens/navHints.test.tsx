import { expect, test } from 'vitest'
import { onNavHint, type ScreenHint, setNavHint, takeNavHint } from './navHints'

test('a hint waits for its view and is read once', () => {
  setNavHint('sales', { tab: 'orders' })
  setNavHint('sales', { tab: 'recurring' })
  setNavHint('hr', {})
  expect(takeNavHint('sales')).toEqual({ tab: 'recurring' })
  expect(takeNavHint('sales')).toBeNull()
  expect(takeNavHint('hr')).toEqual({})
})

test('an open screen takes the hints for its own view until it closes', () => {
  const taken: ScreenHint[] = []
  const stop = onNavHint('requests', hint => taken.push(hint))
  setNavHint('sales', { tab: 'orders' })
  setNavHint('requests', { openId: 'r1' })
  expect(takeNavHint('requests')).toBeNull()
  stop()
  setNavHint('requests', { newType: true })
  expect(taken).toEqual([{ openId: 'r1' }])
  expect(takeNavHint('requests')).toEqual({ newType: true })
})
