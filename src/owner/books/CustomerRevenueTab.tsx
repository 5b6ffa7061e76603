import { useMemo, useState } from 'react'
import { pagesOf, useServerPage, useTypedText } from '../../foundation/backend/serverPages'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { TwoLines } from '../../foundation/kit/TwoLines'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatMoney } from '../../foundation/text/numbers'
import { companyText } from '../companies/texts'
import type { CustomerRevenue } from './jsonColumns'
import { bookText } from './texts'
import { useBooksVersion } from './useBooks'

const PAGE_SIZE = 20
const CUSTOMERS = pagesOf('platform_customers_page')

/** What each company has paid, and how much of it is earned only later. */
export function CustomerRevenueTab() {
  const { lang, t } = useLanguage()
  const [query, setQuery] = useState('')
  const sought = useTypedText(query.trim()) ?? ''
  const question = useMemo(() => ({ p_q: sought || null }), [sought])
  const version = useBooksVersion()
  const { rows, count, summary, ...list } = useServerPage(CUSTOMERS, question, { size: PAGE_SIZE, version })
  const columns = useMemo(() => columnsIn(lang), [lang])
  return (
    <div data-testid="acc-subs">
      <ListPage
        id="sub"
        title={bookText(lang, 'tab_subs')}
        notices={
          <FigureRow
            items={[
              {
                testId: 'sk-deferred',
                label: bookText(lang, 'deferred'),
                value: summary ? formatMoney(summary.deferred) : '…',
              },
            ]}
          />
        }
        onRetry={list.error && rows.length === 0 ? list.retry : undefined}
      >
        <div data-testid="sub-table">
          <ReportTable
            id="sub"
            noExport
            pageSize={PAGE_SIZE}
            columns={columns}
            rows={rows}
            serverPage={{ total: count ?? 0, page: list.page, setPage: list.setPage }}
            empty={count === null ? t('ss_loading') : companyText(lang, 'none')}
            toolbar={
              <SearchBox
                testId="sub-search"
                value={query}
                onChange={setQuery}
                placeholder={bookText(lang, 'search_customer')}
              />
            }
            rowProps={({ id }) => ({ 'data-testid': `sub-${id}` })}
          />
        </div>
      </ListPage>
    </div>
  )
}

const columnsIn = (lang: Lang): ReportColumn<CustomerRevenue>[] => [
  {
    key: 'name',
    label: bookText(lang, 'customer'),
    strong: true,
    noSort: true,
    card: 'name',
    text: ({ name }) => name || '—',
    render: ({ name, email }) => <TwoLines main={name || '—'} more={email ?? ''} />,
  },
  {
    key: 'last_invoice',
    label: bookText(lang, 'last_invoice'),
    ltr: true,
    noSort: true,
    text: ({ last_invoice }) => last_invoice ?? '—',
  },
  { key: 'paid_total', label: bookText(lang, 'paid_total'), type: 'money', noSort: true },
]
