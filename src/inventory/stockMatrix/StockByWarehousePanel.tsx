/*
 * Shows a table of items against warehouses, with a search, sorting, pages and a row of sums.
 * `stockMatrix` turns the items into rows, which are then sorted, narrowed by the search and cut
 * into pages, in that order, so sorting and searching reach past the page in view. Headings come
 * from the column list while `MatrixRow` writes the cells, so both must keep the same order. The
 * sums cover all rows given, and are therefore left out during a search and while the items are
 * partial or capped.
 */
import { useDeferredValue, useMemo, useState } from 'react'
import type { InventoryItem } from '../../foundation/backend/schema'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../foundation/kit/notices/Notice'
import { Outline } from '../../foundation/kit/screens/Outline'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { cardCls, stackedTableCls, tableCls } from '../../foundation/kit/theme'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { Pager } from '../../foundation/lists/pages/Pager'
import { usePages } from '../../foundation/lists/pages/usePages'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { opens, RowHeading } from '../../foundation/lists/table/ReportTableRows'
import { SortHeader, useSortState } from '../../foundation/lists/table/sorting'
import { TableBox } from '../../foundation/lists/table/TableBox'
import { useFittingColumns } from '../../foundation/lists/table/useFittingColumns'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { joinNames } from '../../foundation/text/joinNames'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { plain } from '../../foundation/text/textSearch'
import { useStockedItems } from '../neverInStock'
import { type StockRow, stockMatrix } from './stockMatrix'
import { stockMatrixText } from './texts'

interface StockByWarehousePanelProps {
  /**
   * Taken through `useStockedItems` first; the rows, the sums and the empty note all go by what
   * that hook gives back.
   */
  items: InventoryItem[]
  /** The others are still on their way. */
  partial?: boolean
  /** How much of each is on its way between branches, by the item's id. */
  travelling?: ReadonlyMap<string, number>
  /** Where all of an item lies that isn't kept by warehouse. */
  defaultWarehouse: string
  /** These are only a part of the items. */
  capped?: boolean
}

/**
 * Limits the rows drawn at once, not those sorted, searched or summed: of 150 items the first page
 * draws 100 and the second 50.
 */
const ROWS_A_PAGE = 100

/** How much of each item lies where. */
export function StockByWarehousePanel(props: StockByWarehousePanelProps) {
  // `items` is left out here because the name is given to the result of `useStockedItems` below.
  const { partial, travelling, defaultWarehouse, capped } = props
  const items = useStockedItems(props.items)
  const { t, lang } = useLanguage()
  const [query, setQuery] = useState('')
  // Needs `travelling` to keep its identity between renders, or the whole matrix is computed again
  // at each key typed into the search.
  const { warehouses, lacking, rows, totals } = useMemo(
    () => stockMatrix(items, defaultWarehouse, travelling),
    [items, defaultWarehouse, travelling],
  )
  // Asks the rows and not the sum, in which 4 on its way and 4 sold too early would cancel out to
  // 0 and hide both. It looks at all rows rather than the found ones, so the column doesn't come
  // and go during a search. `stockMatrix` has rounded the figures, so comparing with 0 is exact.
  const withUnplaced = useMemo(() => rows.some(({ unplaced }) => unplaced !== 0), [rows])

  // Name, warehouses, what lies outside them, total, value: `MatrixRow` writes its cells in this
  // order, and a column added here needs a cell there. The `in ` before a warehouse's name keeps
  // one that is called "total" or "value" apart from the column of that key.
  const columns = useMemo(
    (): ReportColumn<StockRow>[] => [
      { key: 'name', label: t('st_item'), strong: true },
      ...warehouses.map(
        (name): ReportColumn<StockRow> => ({
          ...quantityColumn(`in ${name}`, shownName(name)),
          // A row holds no entry for a warehouse where the item has no place. It counts as 0 here,
          // as it does in the cell, so that sorting agrees with what is seen.
          value: ({ per }) => per[name] ?? 0,
        }),
      ),
      ...(withUnplaced ? [quantityColumn('unplaced', stockMatrixText(lang, 'unplaced'))] : []),
      { ...quantityColumn('total', t('st_total')), strong: true },
      { key: 'value', label: t('st_value'), type: 'money', card: 'plain' },
    ],
    [t, lang, warehouses, withUnplaced],
  )
  // Sorts all rows, before search and pages. While the items are partial the headings get no
  // toggle, since an order made from a part would change once the rest came.
  const sorted = useSortState(rows, columns)
  // Where there isn't room for all warehouses, an item opens to tell of them.
  const { fitting, open, details } = useFittingColumns(columns)
  // The field shows each letter at once while the filtering may lag behind it on a long list.
  // Query and row text both go through `plain`, so "sku-149" finds the code SKU-149. A query of
  // nothing but spaces becomes empty and leaves all rows in.
  const sought = plain(useDeferredValue(query).trim())
  const found = useMemo(
    () =>
      sought ? sorted.rows.filter(({ name, code }) => plain(`${name} ${code ?? ''}`).includes(sought)) : sorted.rows,
    [sorted.rows, sought],
  )
  // Pages are cut from the found rows, so their number shrinks with the search.
  const { shown, pager } = usePages(found, ROWS_A_PAGE)

  return (
    <section data-testid="card-stock" className="grid grid-cols-1 gap-1.5">
      <PageHeading title={t('st_card')} />
      {items.length === 0 ? (
        <div className={cardCls}>
          <EmptyNote text={t('st_empty')} />
        </div>
      ) : (
        <>
          {lacking.length > 0 && (
            <Notice tone="warn" testId="stock-lacking">
              {fillTemplate(stockMatrixText(lang, 'lacking'), { places: joinNames(lacking.map(apart), lang) })}
            </Notice>
          )}
          <SearchBox
            testId="stock-search"
            value={query}
            placeholder={t('search_item')}
            onChange={text => {
              // Sets the query itself, not its deferred value, which follows by its own.
              setQuery(text)
              // Back to the first page, as the one in view may lie beyond the end of a shorter
              // result: someone on the second page of 150 items who finds a single one would
              // otherwise look past it.
              pager.onPage(0)
            }}
          />
          <TableBox className={cardCls} {...fitting}>
            <table data-testid="stock-matrix" className={stackedTableCls.table}>
              <thead className={tableCls.head}>
                <tr>
                  {columns.map(({ key, label, type }) => (
                    <SortHeader
                      key={key}
                      col={key}
                      label={String(label)}
                      sort={sorted.sort}
                      onToggle={partial ? undefined : sorted.toggle}
                      align={type ? 'end' : 'start'}
                    />
                  ))}
                </tr>
              </thead>
              <tbody className={tableCls.body}>
                {shown.map(row => {
                  // The parts go to the cells, but `open` needs the whole row for its details.
                  const { id, name, per, unplaced, total, value } = row
                  return (
                    <MatrixRow
                      key={id}
                      name={name}
                      warehouses={warehouses}
                      per={per}
                      total={total}
                      value={value}
                      onOpen={open && (() => open(row))}
                      unplaced={withUnplaced ? unplaced : undefined}
                      testId={`stock-row-${id}`}
                      cellId={`stock-${id}`}
                    />
                  )
                })}
                {(partial || found.length === 0) && (
                  <tr>
                    <td colSpan={columns.length} className="p-0!">
                      {partial ? <Outline lines={2} /> : <EmptyNote text={stockMatrixText(lang, 'no_match')} />}
                    </td>
                  </tr>
                )}
              </tbody>
              {!sought && !capped && !partial && (
                <tfoot className={tableCls.foot}>
                  <MatrixRow
                    name={t('st_total')}
                    warehouses={warehouses}
                    per={totals.per}
                    total={totals.qty}
                    value={totals.value}
                    unplaced={withUnplaced ? totals.unplaced : undefined}
                    cellId="stock-total"
                  />
                </tfoot>
              )}
            </table>
          </TableBox>
          {details}
          {withUnplaced && <p className="text-slate-600 text-xs leading-5">{stockMatrixText(lang, 'unplaced_why')}</p>}
          {pager.pages > 1 && !partial && <Pager id="stock" {...pager} />}
        </>
      )}
    </section>
  )
}

/**
 * Serves both an item and the row of sums, whose figures are passed under the same names.
 */
interface MatrixRowProps extends Pick<StockRow, 'name' | 'per' | 'total' | 'value'> {
  /**
   * In the order of the columns; `per` can lack some of them, and its own order doesn't matter.
   */
  warehouses: string[]
  /** Where any item has something outside the warehouses. */
  unplaced?: number
  /**
   * Left out for the sums, and for items when `useFittingColumns` gives nothing to open. The row
   * then has no pointer or hover colour.
   */
  onOpen?: () => void
  testId?: string
  /**
   * Begins the test ids of the figures: `stock-total` gives `stock-total-Main` and
   * `stock-total-value`.
   */
  cellId: string
}

/**
 * Writes one `tr`, with a cell for each heading. `unplaced` tells undefined from 0: undefined
 * means that the column isn't there and leaves the cell out, while 0 must still fill its place, or
 * the total would slip under the wrong heading. Each cell carries its heading in `data-label`.
 */
function MatrixRow({ name, warehouses, per, unplaced, total, value, onOpen, testId, cellId }: MatrixRowProps) {
  const { t, lang } = useLanguage()
  return (
    <tr data-testid={testId} className={onOpen ? 'cursor-pointer hover:bg-brand-tint' : ''} {...opens(onOpen)}>
      <RowHeading onOpen={onOpen} data-part="name" className={`${tableCls.cell} min-w-52`}>
        <bdi>{name}</bdi>
      </RowHeading>
      {warehouses.map(warehouse => (
        <Quantity
          key={warehouse}
          label={shownName(warehouse)}
          qty={per[warehouse] ?? 0}
          testId={`${cellId}-${warehouse}`}
        />
      ))}
      {unplaced !== undefined && <Quantity label={stockMatrixText(lang, 'unplaced')} qty={unplaced} />}
      <td data-part="figure" data-label={t('st_total')} className={`${tableCls.cell} ${tableCls.number} font-semibold`}>
        <bdi dir="ltr">{formatInt(total)}</bdi>
      </td>
      <td data-label={t('st_value')} className={`${tableCls.cell} ${tableCls.number}`}>
        <bdi dir="ltr" data-testid={`${cellId}-value`}>
          {SAR(value)}
        </bdi>
      </td>
    </tr>
  )
}

/** Where an item has nothing stands a pale 0, and on a phone nothing at all. */
const Quantity = ({ label, qty, testId }: { label: string; qty: number; testId?: string }) => (
  <td
    data-part={qty ? 'detail' : 'none'}
    data-label={label}
    className={`${tableCls.cell} ${tableCls.number} ${qty < 0 ? 'text-rose-700' : qty ? '' : 'text-slate-500'}`}
  >
    <bdi dir="ltr" data-testid={testId}>
      {formatInt(qty)}
    </bdi>
  </td>
)
