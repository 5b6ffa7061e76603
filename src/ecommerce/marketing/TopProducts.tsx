import { DashCard } from '../../foundation/dashboard/DashCard'
import { TwoLines } from '../../foundation/kit/TwoLines'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { downloadReportCsv } from '../../foundation/sheets/reportCsv'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { EcomMarketingSummary } from '../jsonColumns'
import { useMarketingText } from './texts'

type Product = EcomMarketingSummary['top_products'][number]

/** What visitors look at most, and whether there is enough of it. */
export function TopProducts({ products }: { products: Product[] }) {
  const { lang } = useLanguage()
  const text = useMarketingText()
  const figures: ReportColumn<Product>[] = [
    { key: 'views', label: text('views'), type: 'num' },
    { key: 'carts', label: text('carts'), type: 'num' },
    { key: 'wishlist', label: text('wishlist'), type: 'num' },
    quantityColumn('purchases', text('bought')),
  ]
  const shown: ReportColumn<Product>[] = [
    {
      key: 'name',
      label: text('product'),
      text: ({ name, ref }) => name || ref,
      render: ({ name, ref }) => <TwoLines main={name || ref} more={ref} />,
    },
    ...figures,
    {
      ...quantityColumn('stock', text('stock')),
      value: ({ stock }) => stock,
      render: ({ stock }) =>
        stock === null ? '—' : <span className={stock <= 3 ? 'font-bold text-rose-700' : ''}>{formatInt(stock)}</span>,
    },
  ]

  const columns: ReportColumn<Product>[] = [
    { key: 'ref', label: 'SKU' },
    { key: 'name', label: text('product') },
    ...figures,
    quantityColumn('stock', text('stock')),
  ]
  const download = () =>
    downloadReportCsv({ title: text('products'), lang, sections: [{ columns, rows: products }] }, 'top-products')

  return (
    <DashCard
      title={text('products')}
      action={
        products.length > 0 && (
          <button
            type="button"
            data-testid="ecm-export"
            onClick={download}
            className={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            {text('export')}
          </button>
        )
      }
    >
      <DataTable noSort cols={shown} rows={products} empty={text('no_products')} />
    </DashCard>
  )
}
