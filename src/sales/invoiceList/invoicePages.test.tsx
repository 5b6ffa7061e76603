import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { supabase } from '../../foundation/backend/client'
import type { Procedures } from '../../foundation/backend/schema'
import type { InvoiceFilter } from '../../foundation/reference/invoicePaging'
import { fetchAllInvoicePages, useInvoicePage } from './invoicePages'

type Question = Procedures['invoices_page']['Args']

interface Asked extends Question {
  answer(data: object | null, error?: object): Promise<void>
}

/** What was asked for rows, and beside it for what all of them come to. */
let asked: Asked[]
let summed: Asked[]

const rows = (...ids: number[]) => ({ rows: ids.map(id => ({ id })) })
const sums = (count: number) => ({ count, summary: { rowCount: count } })
const DOWN = { message: 'down' }

beforeEach(() => {
  vi.useFakeTimers()
  asked = []
  summed = []
  vi.spyOn(supabase, 'rpc').mockImplementation(
    ((_: string, question: Question) =>
      new Promise(resolve => {
        const answer = (data: object | null, error: object | null = null) => act(async () => resolve({ data, error }))
        const questions = question.p_sums ? summed : asked
        questions.push({ ...question, answer })
      })) as never,
  )
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

function openPage(enabled = true) {
  const filter: InvoiceFilter = { range: { from: '2026-01-01' } }
  const initialProps = { enabled, version: '1', charts: false, filter }
  const { result, rerender } = renderHook(
    ({ enabled, filter, version, charts }) => useInvoicePage(enabled, filter, version, charts),
    { initialProps },
  )
  let props = initialProps
  return {
    shown: () => result.current.rows.map(row => row.id),
    page: () => result.current,
    turnTo: (page: number) => act(() => result.current.setPage(page)),
    change({ enabled, version, charts, ...filter }: Partial<typeof initialProps> & Partial<InvoiceFilter>) {
      props = {
        enabled: enabled ?? props.enabled,
        version: version ?? props.version,
        charts: charts ?? props.charts,
        filter: { ...props.filter, ...filter },
      }
      rerender(props)
    },
  }
}

test('typing asks once, a moment after the last key, and from the first page', async () => {
  const list = openPage()
  await asked[0].answer(rows(1, 2))
  await summed[0].answer(sums(1000))
  list.turnTo(3)
  await asked[1].answer(rows(7))
  expect(asked[1]).toMatchObject({ p_offset: 150, p_limit: 50, p_from: '2026-01-01', p_q: null })

  for (const q of ['n', 'no', 'noo']) {
    list.change({ q })
    await wait(200)
  }
  expect(asked).toHaveLength(2)
  await wait(100)
  expect(asked.slice(2)).toEqual([expect.objectContaining({ p_q: 'noo', p_offset: 0 })])
  expect(list.page()).toMatchObject({ page: 0, loading: true })
  expect(list.shown()).toEqual([7])
})

test('what all invoices come to is asked once for a filter, and never stands beside those of another', async () => {
  const list = openPage()
  await asked[0].answer(rows(1))
  expect(list.page()).toMatchObject({ count: null, summary: null })
  await summed[0].answer(sums(500))
  list.turnTo(2)
  await asked[1].answer(rows(2))
  expect(list.page()).toMatchObject({ count: 500, summary: { rowCount: 500 } })
  expect(summed).toHaveLength(1)

  list.change({ status: 'returned' })
  expect(list.page()).toMatchObject({ count: 500, rows: [{ id: 2 }] })
  await asked[2].answer(rows(3))
  expect(list.page()).toMatchObject({ count: null, rows: [{ id: 3 }] })
  await summed[1].answer(sums(1))
  expect(list.page().count).toBe(1)
})

test('charts are summed once somebody opens them, while the rows and the other sums stay', async () => {
  const list = openPage()
  await asked[0].answer(rows(1))
  await summed[0].answer(sums(500))
  list.change({ charts: true })
  expect(summed.map(({ p_charts }) => p_charts)).toEqual([false, true])
  expect(list.page()).toMatchObject({ count: 500, loading: false })
  await summed[1].answer({ count: 500, summary: { rowCount: 500, top: [] } })
  expect(list.page().summary).toEqual({ rowCount: 500, top: [] })
  expect(asked).toHaveLength(1)
})

test('an answer to an earlier question never replaces a later one', async () => {
  const list = openPage()
  list.change({ status: 'returned' })
  await asked[1].answer(rows(2))
  await summed[1].answer(sums(2))
  await asked[0].answer(rows(1))
  await summed[0].answer(sums(1))
  expect(list.page()).toMatchObject({ rows: [{ id: 2 }], count: 2 })
})

test('a new invoice asks for the same page again; the last page goes with its last invoice', async () => {
  const list = openPage()
  await asked[0].answer(rows(1))
  await summed[0].answer(sums(101))
  list.turnTo(2)
  await asked[1].answer(rows(3))
  list.change({ version: '2' })
  expect(asked[2]).toMatchObject({ p_offset: 100 })
  await asked[2].answer(rows())
  await summed[1].answer(sums(100))
  expect(asked[3]).toMatchObject({ p_offset: 50 })
})

test.each([
  ['a failure', () => asked[0].answer(null, DOWN)],
  ['no answer', () => asked[0].answer(null)],
  ['a failure of the sums alone', () => summed[0].answer(null, DOWN)],
])('%s is told, and nothing is asked once the list does without the server', async (_, fail) => {
  const list = openPage()
  await fail()
  if (!list.page().error) await asked[0].answer(rows())
  expect(list.page()).toMatchObject({ rows: [], summary: null, error: expect.anything(), loading: false })
  list.change({ enabled: false, status: 'active' })
  expect(asked).toHaveLength(1)
})

test('what couldn’t be read again stays, unless something else was asked', async () => {
  const list = openPage()
  await asked[0].answer(rows(1))
  list.change({ version: '2' })
  await asked[1].answer(null, DOWN)
  expect(list.shown()).toEqual([1])
  expect(list.page().error).toEqual(DOWN)

  act(() => list.page().retry())
  await asked[2].answer(rows(1, 2))
  expect(list.page()).toMatchObject({ rows: [{ id: 1 }, { id: 2 }], error: null })
  list.change({ status: 'returned' })
  await asked[3].answer(null, DOWN)
  expect(list.shown()).toEqual([])
})

const range = (from: number, count: number) => Array.from({ length: count }, (_, at) => from + at)

test('an export fetches every page, and an invoice that was moved on meanwhile once', async () => {
  const all = fetchAllInvoicePages({ range: {}, q: 'noor' })
  await asked[0].answer(rows(...range(0, 1000)))
  await asked[1].answer(rows(...range(999, 1000)))
  await asked[2].answer(rows(...range(1999, 500)))
  expect((await all).map(row => row.id)).toEqual(range(0, 2499))
  expect(asked.map(({ p_offset, p_limit, p_q }) => [p_offset, p_limit, p_q])).toEqual([
    [0, 1000, 'noor'],
    [1000, 1000, 'noor'],
    [2000, 1000, 'noor'],
  ])
})

test('an export that misses a page fails', async () => {
  const all = fetchAllInvoicePages({ range: {} })
  const failed = expect(all).rejects.toEqual(DOWN)
  await asked[0].answer(rows(...range(0, 1000)))
  await asked[1].answer(null, DOWN)
  await failed
})
