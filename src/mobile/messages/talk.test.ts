/*
 * Checks how fetched messages are joined to those already shown. Each letter is one message, so
 * 'abc' and 'bcd' share b and c.
 */
import { expect, test } from 'vitest'
import { type Talk, withEarlier, withLatest } from './talk'

const talk = (ids: string, more = false): Talk => ({
  items: [...ids].map(id => ({ id, body: id, at: '', mine: false })),
  more,
})

// For 'abcde' and 'cdef', c is found at place 2, which gives ab + cdef.
test.each([
  ['at first there is what came', null, talk('cde', true), talk('cde', true)],
  ['earlier ones stay before them', talk('abcde'), talk('cdef', true), talk('abcdef')],
  ['one of them that left the page of the server stays', talk('abc'), talk('bcd', true), talk('abcd')],
  ['nothing is left out between, where many came', talk('abc'), talk('fgh', true), talk('fgh', true)],
])('the latest messages: %s', (_, known, latest, shown) => expect(withLatest(known, latest)).toEqual(shown))

// Both ask with c as first; 'abcd' already begins with a, so the second answer is dropped.
test.each([
  ['stand first', talk('cd', true), talk('ab', true), talk('abcd', true)],
  ['come once for two presses', talk('abcd'), talk('ab', true), talk('abcd')],
])('earlier messages %s', (_, known, earlier, shown) => expect(withEarlier(known, earlier, 'c')).toEqual(shown))
