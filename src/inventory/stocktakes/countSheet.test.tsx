import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { countSheet, hasDraft, isContested, sendDraft } from './countSheet'
import type { CountLine, SentCount, SheetLines } from './jsonColumns'

/** What several devices share. */
function server() {
  const lines = ['a', 'b', 'c'].map(
    (item_id): CountLine => ({ item_id, code: item_id, name: item_id, system_qty: 5, counted_qty: null, cost: 1 }),
  )
  const answer = (): SheetLines => ({ status: it.status, lines: lines.map(line => ({ ...line })), moment: 'now' })
  const it = {
    status: 'counting' as SheetLines['status'],
    online: true,
    /** Answers get lost on their way. */
    answers: true,
    counts: () => lines.map(line => line.counted_qty),
    async read() {
      if (!it.online) throw new TypeError('Failed to fetch')
      return answer()
    },
    async count(_id: string, counts: SentCount[], by: string) {
      if (!it.online) throw new TypeError('Failed to fetch')
      for (const { item_id, counted_qty, known } of counts) {
        const line = lines.find(one => one.item_id === item_id)
        if (line && line.counted_qty === known && it.status === 'counting')
          Object.assign(line, { counted_qty, counted_by: by })
      }
      if (!it.answers) throw new TypeError('Failed to fetch')
      return answer()
    },
  }
  return it
}

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})
afterEach(() => vi.useRealTimers())

const pass = () => vi.advanceTimersByTimeAsync(20_000)

test('two who count one sheet keep both their counts, and see each other’s', async () => {
  const shared = server()
  const [sara, omar] = ['Sara', 'Omar'].map(name => countSheet('s', name, shared))
  const close = [sara.open(), omar.open()]
  await pass()
  sara.type('a', '4')
  omar.type('b', '6')
  await pass()
  expect(shared.counts()).toEqual([4, 6, null])
  expect(sara.state.get().lines?.map(line => line.counted_qty)).toEqual([4, 6, null])
  // A count that was seen is changed like one's own.
  sara.type('b', '')
  await pass()
  expect(shared.counts()).toEqual([4, null, null])
  for (const end of close) end()
})

test.each(['mine', 'theirs'] as const)('who counted the same item decides between the counts: %s', async choice => {
  const shared = server()
  const sheet = countSheet('s', 'Sara', shared)
  const close = sheet.open()
  await pass()
  await shared.count('s', [{ item_id: 'a', counted_qty: 7, known: null }], 'Omar')
  sheet.type('a', '4')
  await pass()
  expect(shared.counts()[0]).toBe(7)
  const { lines, typed } = sheet.state.get()
  expect(isContested(lines![0], typed.a)).toBe(true)

  // Typing on doesn't decide it.
  sheet.type('a', '41')
  await pass()
  expect(shared.counts()[0]).toBe(7)
  sheet.settle('a', choice)
  await pass()
  expect(shared.counts()[0]).toBe(choice === 'mine' ? 41 : 7)
  expect(hasDraft('s')).toBe(false)
  close()
})

test('what was typed outlives the network, a lost answer and the page', async () => {
  const shared = server()
  const sheet = countSheet('s', 'Sara', shared)
  const close = sheet.open()
  await pass()
  shared.answers = false
  sheet.type('a', '1')
  await vi.advanceTimersByTimeAsync(2000)
  expect(shared.counts()).toEqual([1, null, null])
  sheet.type('a', '12')
  shared.online = false
  sheet.type('b', '2.5')
  await pass()
  expect(sheet.state.get().failure).not.toBeNull()
  close()
  expect(await sendDraft('s', 'Sara', shared)).toBe(false)

  Object.assign(shared, { online: true, answers: true })
  const again = countSheet('s', 'Sara', shared)
  expect(again.state.get().typed).toMatchObject({ a: { text: '12' }, b: { text: '2.5' } })
  const end = again.open()
  await pass()
  expect(shared.counts()).toEqual([12, 2.5, null])
  expect(hasDraft('s')).toBe(false)
  end()
})

test('an approval ends the counting and tells what it left out', async () => {
  const shared = server()
  const sheet = countSheet('s', 'Sara', shared)
  const close = sheet.open()
  await pass()
  shared.status = 'approved'
  sheet.type('c', '9')
  await pass()
  expect(sheet.state.get()).toMatchObject({ ended: true, typed: { c: { text: '9' } } })
  close()
  expect(hasDraft('s')).toBe(false)
})
