import { screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, show } from '../../../tests/screen'
import { MatchMount } from './MatchMount'
import { MatchPanel } from './MatchPanel'
import type { MatchResult } from './purchaseMatch'

const match = (id: string, changes: Partial<MatchResult> = {}): MatchResult => ({
  ...{ id, po: id, status: 'matched', issues: [], ordered_total: 1150, billed_total: 1150, currency: null },
  ...changes,
})

test('an order says whether its bill can be paid, or what is wrong with it, in its own currency', () => {
  const rows = [
    match('PO-2', {
      ...{ status: 'exception', currency: 'USD' },
      issues: [
        { code: 'price_variance', item: 'a4', pct: -2.5 },
        { code: 'billed_before_receipt', item: 'a4' },
      ],
    }),
    match('PO-1'),
  ]
  const page = { rows, count: 2, summary: null, error: null, loading: false, page: 0, setPage: vi.fn(), retry: vi.fn() }
  show(<MatchPanel matches={page} pageSize={50} onSort={vi.fn()} readAll={vi.fn()} linkReady={false} />)
  const shown = screen.getAllByTestId('match-row').map(row => row.textContent?.replace(/[\u2066-\u2069]/g, ''))
  expect(shown[0]).toMatch(/1,150\.00\sUSD/)
  expect(shown[0]).toContain('Price variance -2.5% (a4), Billed before receipt (a4)')
  expect(shown[1]).toContain('Ready to pay')
  screen.getByTestId('match-link-not-ready')
})

test('a heading sorts the orders of all pages, which are read once for it', async () => {
  let reads = 0
  const orders = Array.from({ length: 60 }, (_, at) => ({
    ...{ id: `${at}`, number: `PO-${at}`, status: 'dispatched', bills: [], currency_code: null },
    items: [{ item_code: 'A', qty: 1, unit_price: at }],
  }))
  vi.stubGlobal('fetch', async (_: string, { body = '{}' }: { body?: string }) => {
    const { p_limit, p_offset } = JSON.parse(body)
    if (p_limit > 50) reads++
    return Response.json({ count: orders.length, rows: orders.slice(p_offset, p_offset + p_limit) })
  })
  show(<MatchMount />)
  const first = async (number: string) =>
    waitFor(() => expect(screen.getAllByTestId('match-row')[0].textContent).toContain(number))
  await first('PO-0')
  click('match-sort-ordered_total')
  click('match-sort-ordered_total')
  await first('PO-59')
  click('match-next')
  await first('PO-9')
  expect(reads).toBe(1)

  // Others billed some of them meanwhile.
  const later = performance.now() + 60_000
  const clock = vi.spyOn(performance, 'now').mockReturnValue(later)
  click('match-sort-ordered_total')
  await waitFor(() => expect(reads).toBe(2))
  clock.mockRestore()
  vi.unstubAllGlobals()
})
