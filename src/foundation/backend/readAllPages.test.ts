import { expect, test, vi } from 'vitest'
import { readAllPages } from './readAllPages'

interface Row {
  id: string
  [column: string]: unknown
}

/** Rows by their day, the latest first and several a day, behind those without one. */
const tableOf = (count: number): Row[] =>
  Array.from({ length: count }, (_, row) => ({ id: `r${row}`, day: row < 1200 ? null : -Math.floor(row / 30) }))

const reader = (table: Row[]) =>
  vi.fn(async (from: number, to: number, since: unknown) => {
    const start = since === null ? 0 : table.findIndex(row => row.day === since)
    return table.slice(start + from, start + to + 1)
  })

test.each([
  { count: 0, requests: 1 },
  { count: 999, requests: 1 },
  { count: 1000, requests: 5 },
  { count: 3500, requests: 5 },
  { count: 5000, requests: 9 },
  { count: 99_999, requests: 100 },
  { count: 100_000, requests: 100, capped: true },
])('$count rows take $requests requests', async ({ count, requests, capped = false }) => {
  const table = tableOf(count)
  for (const countBy of [null, 'day']) {
    const readPage = reader(table)
    const read = await readAllPages(readPage, countBy)
    expect(read.capped).toBe(capped)
    expect(read.rows.length === count && read.rows.every((row, place) => row === table[place])).toBe(true)
    expect(readPage).toHaveBeenCalledTimes(requests)
  }
})

test.each([null, 'day'])('a row added by others during the load makes no other row come twice (%s)', async countBy => {
  const table = tableOf(1500)
  const readPage = reader(table)
  const { rows } = await readAllPages(async (from, to, since) => {
    const page = await readPage(from, to, since)
    if (from === 0) table.unshift({ id: 'new', day: 1 })
    return page
  }, countBy)
  expect(rows).toEqual(tableOf(1500))
})
