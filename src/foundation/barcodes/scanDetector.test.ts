/*
 * Feeds timed keys to a fresh detector and compares the codes it reports, covering the gap between
 * characters, the shortest length and repeated scans.
 */
import { expect, test } from 'vitest'
import { createScanDetector } from './scanDetector'

/** What a detector tells of keys that are typed at these times, in milliseconds. */
function scans(keys: [key: string, time: number][], options = {}) {
  const detector = createScanDetector(options)
  // Keys that complete no code give null and are dropped here.
  return keys.map(([key, time]) => detector.feed(key, time)).filter(Boolean)
}
const typed = (text: string, gap: number, start = 0) =>
  [...text].map((key, place): [string, number] => [key, start + place * gap])

// At 60 ms apart each character starts over, so only D is left at Enter. The wait before Enter
// isn't measured, and Shift is ignored.
test.each([
  ['a burst, however late its Enter comes', [...typed('ABCD', 10), ['Enter', 330]], ['ABCD']],
  ['the slowest scanner', [...typed('ABCD', 50), ['Enter', 330]], ['ABCD']],
  ['a person', [...typed('ABCD', 60), ['Enter', 330]], []],
  ['too few characters', [...typed('ABC', 10), ['Enter', 30]], []],
  ['capital letters', [['Shift', 0], ['A', 1], ['Shift', 60], ...typed('BCD', 1, 10), ['Enter', 70]], ['ABCD']],
  ['a person, then a scan', [['9', 0], ...typed('ABCD', 10, 100), ['Enter', 140]], ['ABCD']],
] as [string, [string, number][], string[]][])('%s', (_, keys, codes) => {
  expect(scans(keys)).toEqual(codes)
})

// The limit itself counts as a new scan: 399 ms is a repeat under the default of 400, 400 isn't.
test.each([
  [399, undefined, 1],
  [400, undefined, 2],
  [50, 0, 2],
])('a code that comes again after %i ms', (again, dedupeMs, times) => {
  const scan = (end: number): [string, number][] => [...typed('ABCD', 1, end - 10), ['Enter', end]]
  expect(scans([...scan(1000), ...scan(1000 + again)], { dedupeMs })).toHaveLength(times)
})
