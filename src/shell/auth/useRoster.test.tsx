/*
 * Checks that the roster is read to its end across several answers, and that the PIN screen gives
 * employees of one name different labels.
 */
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { field, show } from '../../../tests/screen'
import { PinUnlock } from './PinUnlock'
import { useRoster } from './useRoster'

test('a large company finds all its people at the gate, though the service answers a thousand at a time', async () => {
  const people = Array.from({ length: 2003 }, (_, at) => ({ id: `e${at}`, name: `Employee ${at}`, job_title: null }))
  // Stands in for a service that caps an answer at 1000 rows, whatever limit is asked for: 2003
  // people need at least three requests.
  vi.stubGlobal('fetch', async (address: string | URL) => {
    const { searchParams } = new URL(address)
    const last = /id\.gt\."(\w+)"/.exec(searchParams.get('or') ?? '')?.[1]
    // Follows either way of paging. Without a last id findIndex gives -1, so reading starts at 0
    // plus the offset; after 'e999' it starts at 1000.
    const from = people.findIndex(({ id }) => id === last) + 1 + Number(searchParams.get('offset'))
    return Response.json(people.slice(from, from + Math.min(Number(searchParams.get('limit') ?? 1000), 1000)))
  })
  const { result } = renderHook(useRoster)
  await waitFor(() => expect(result.current.entries).toEqual(people))
})

test('two employees of one name are told apart, so that nobody locks the PIN of the other', () => {
  const roster = [
    { id: 'a', name: 'Ali', job_title: 'Driver', employee_code: 'E-7' },
    { id: 'b', name: 'Ali', job_title: 'Cook', employee_code: null },
    { id: 'c', name: 'Huda', job_title: 'Cook', employee_code: 'E-9' },
  ]
  show(<PinUnlock roster={roster} onUnlock={vi.fn()} onRetry={vi.fn()} />)
  // The first option is skipped, as it names no employee. Of the two Alis one is told by his code,
  // the other, who has none, by his job; Huda's name is unique and stays bare.
  const [, ...offered] = field('gate-employee').querySelectorAll('option')
  expect(offered.map(({ textContent }) => textContent)).toEqual(['Ali (E-7)', 'Ali (Cook)', 'Huda'])
})
