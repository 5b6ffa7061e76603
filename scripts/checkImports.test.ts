/*
 * Tries the rules for imports and file names on made-up paths, without reading a file.
 */
import { expect, test } from 'vitest'
import { mixedUpFiles, wrongImports } from './checkImports'

/**
 * Takes 'sales/form > stock/items' as src/sales/form importing src/stock/items.
 */
const faults = (...imports: string[]) =>
  wrongImports(
    imports.map(line => {
      const [file, target] = line.split(' > ').map(path => `src/${path}`)
      return { file, target }
    }),
  )

test('modules that need each other are found, also by way of a third', () => {
  // Sales needs stock here, while an import from the foundation makes no module need another. The
  // second case below closes a ring from stock by way of tills and sales back to stock, so each
  // import on it is reported.
  const oneWay = ['sales/form > stock/items', 'stock/items > foundation/lists', 'shell/root > sales/form']
  expect(faults(...oneWay, 'sales/form > sales/rows', 'tills/till > sales/form')).toEqual([])
  expect(faults(...oneWay, 'stock/items > tills/scans', 'tills/till > sales/form')).toEqual([
    'src/sales/form imports src/stock/items, and stock needs sales as well',
    'src/stock/items imports src/tills/scans, and tills needs stock as well',
    'src/tills/till imports src/sales/form, and sales needs tills as well',
  ])
})

test('nothing imports what is mounted above it', () => {
  // Both go up one layer: from the foundation to a module, and from a module to the shell.
  expect(faults('foundation/lists > sales/form', 'sales/form > shell/root')).toHaveLength(2)
})

test('in the foundation, what everything stands on needs nothing that stands on it', () => {
  expect(faults('foundation/lists/table > foundation/kit/menu', 'foundation/kit/menu > foundation/store')).toEqual([])
  expect(faults('foundation/kit/menu > foundation/lists/table', 'foundation/text/names > foundation/kit/menu')).toEqual(
    [
      'src/foundation/kit/menu imports src/foundation/lists/table',
      'src/foundation/text/names imports src/foundation/kit/menu',
    ],
  )
})

test('two files are told apart by more than their capitals', () => {
  // Only the last ending is dropped, so shelf.test stays a name of its own, and the folder counts
  // as well.
  expect(mixedUpFiles(['src/Shelf.tsx', 'src/shelves.ts', 'src/shelf.test.ts', 'lib/shelf.ts'])).toEqual([])
  expect(mixedUpFiles(['src/Shelf.tsx', 'src/shelf.ts'])).toEqual([
    'src/shelf.ts is another file than src/Shelf only by its capitals',
  ])
})
