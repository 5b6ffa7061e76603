import { expect, test, vi } from 'vitest'
import { readAllPages } from './readAllPages'

const tableOf = (count: number) => Array.from({ length: count }, (_, index) => ({ id: `r${index}` }))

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
  const readPage = vi.fn(async (from: number, to: number) => table.slice(from, to + 1))
  expect(await readAllPages(readPage)).toEqual({ rows: table, capped })
  expect(readPage).toHaveBeenCalledTimes(requests)
})

test('a row added by others during the load makes no other row come twice', async () => {
  const table = tableOf(1500)
  const { rows } = await readAllPages(async (from, to) => {
    const page = table.slice(from, to + 1)
    if (from === 0) table.unshift({ id: 'new' })
    return page
  })
  expect(rows).toEqual(tableOf(1500))
})
