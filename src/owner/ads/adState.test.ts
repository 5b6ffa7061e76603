import { expect, test } from 'vitest'
import { addDays, todayISO } from '../../foundation/text/dates'
import { adState } from './adState'

test.each([
  ['its last day', true, null, todayISO(), 'visible'],
  ['its first day', true, todayISO(), null, 'visible'],
  ['the day after its last', true, null, addDays(-1), 'ended'],
  ['the day before its first', true, addDays(1), addDays(9), 'not_yet'],
  ['hidden by hand', false, null, null, 'hidden'],
])('%s', (_, active, starts_on, ends_on, state) => expect(adState({ active, starts_on, ends_on })).toBe(state))
