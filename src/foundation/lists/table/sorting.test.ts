/*
 * Checks when a sorter may reuse its last order: same column, same direction, and rows that follow
 * each other as before with some left out.
 */
import { expect, test, vi } from 'vitest'
import { createSorter } from './sorting'

test('a list that was only narrowed keeps its order without being sorted again', () => {
  const value = vi.fn((row: { name: string }) => row.name)
  const column = { key: 'name', label: '', value }
  const rows = ['b', 'a', 'c', 'A', ''].map((name, at) => ({ name, at }))
  const sorter = createSorter<(typeof rows)[number]>()
  const order = (list: typeof rows, direction?: 'desc') => sorter(list, column, direction).map(({ at }) => at)

  expect(order(rows)).toEqual([1, 3, 0, 2, 4])
  value.mockClear()
  expect(order(rows.filter(({ name }) => name !== 'b'))).toEqual([1, 3, 2, 4])
  // The narrowed list didn't replace the remembered one, so the full list is still known.
  expect(order(rows)).toEqual([1, 3, 0, 2, 4])
  expect(value).not.toHaveBeenCalled()

  // Equal names stand as they are given, so another order is sorted anew.
  expect(order([rows[3], rows[1]])).toEqual([3, 1])
  // Descending leaves equal names as given and the blank one last.
  expect(order([...rows, { name: 'aa', at: 5 }], 'desc')).toEqual([2, 0, 5, 1, 3, 4])
})
