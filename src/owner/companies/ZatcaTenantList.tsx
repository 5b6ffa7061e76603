/*
 * Lists the companies page by page from the server, with a search, and opens one at its electronic
 * invoicing tab. The typed text becomes the question, the question brings a page of rows, and
 * useLatestCompanies turns those into the rows on show. Clicking a row and pressing its button do
 * the same.
 */
import { useMemo, useState } from 'react'
import { pagesOf, useServerPage, useTypedText } from '../../foundation/backend/serverPages'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { TwoLines } from '../../foundation/kit/TwoLines'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import type { ListedCompany } from '../jsonColumns'
import { consoleText } from '../texts'
import { openCompany } from './openCompany'
import { companyText, ZATCA_STATUSES } from './texts'
import { useLatestCompanies } from './useLatestCompanies'

/**
 * Used for both the server's page and the table's; if they differed, the page numbers would not
 * match the rows.
 */
const PAGE_SIZE = 50
const COMPANIES = pagesOf('tenant_companies_page')

/** All companies of the service, those first whose electronic invoices aren't running yet. */
export function ZatcaTenantList() {
  const { lang, t } = useLanguage()
  const [query, setQuery] = useState('')
  // The trim keeps spaces around the text from counting as another search.
  const sought = useTypedText(query.trim()) ?? ''
  // An empty search is sent as null, not as an empty text. The memo keeps the same question object
  // until the sought text changes, so other renders don't look like a new question.
  const question = useMemo(() => ({ p_q: sought || null }), [sought])
  // A null count means that no answer has come yet, and the empty table then says it is loading
  // rather than that there are no companies. An error takes over the page only while there are no
  // rows to show.
  const { rows, count, error, ...pages } = useServerPage(COMPANIES, question, { size: PAGE_SIZE, still: true })
  const companies = useLatestCompanies(rows)
  const columns = useMemo(() => columnsIn(lang), [lang])

  return (
    <ListPage
      id="zatca"
      title={companyText(lang, 'list_title')}
      subtitle={companyText(lang, 'list_hint')}
      onRetry={error && rows.length === 0 ? pages.retry : undefined}
    >
      <ReportTable
        id="zatca"
        noExport
        pageSize={PAGE_SIZE}
        columns={columns}
        rows={companies}
        serverPage={{ total: count ?? 0, page: pages.page, setPage: pages.setPage }}
        empty={count === null ? t('ss_loading') : companyText(lang, 'none')}
        toolbar={
          <SearchBox
            testId="zatca-search"
            value={query}
            onChange={setQuery}
            placeholder={companyText(lang, 'search')}
          />
        }
        rowProps={({ id }) => ({ 'data-testid': `zrow-${id}` })}
        onRowClick={({ id }) => openCompany(id, 'zatca')}
        rowActions={({ id }) => (
          <RecordButton testId={`zopen-${id}`} onClick={() => openCompany(id, 'zatca')}>
            {companyText(lang, 'open_hub')}
          </RecordButton>
        )}
      />
    </ListPage>
  )
}

/**
 * No column can be sorted: the table holds one page of 50, and sorting that would order these rows
 * among themselves and not the whole list. A company without a status counts as not_started.
 */
const columnsIn = (lang: Lang): ReportColumn<ListedCompany>[] => [
  {
    key: 'company_name',
    label: consoleText(lang, 'company'),
    strong: true,
    noSort: true,
    card: 'name',
    // The plain text of the cell follows the same rule as its drawing below: the e-mail stands in
    // for a missing or empty name.
    text: ({ company_name, email }) => company_name || email,
    render: ({ company_name, email }) => <TwoLines main={company_name || email} more={email ?? ''} />,
  },
  { key: 'zatca_vat_number', label: companyText(lang, 'vat'), ltr: true, noSort: true },
  { key: 'zatca_environment', label: companyText(lang, 'environment'), ltr: true, noSort: true },
  { ...statusColumn(ZATCA_STATUSES, lang, company => company.zatca_status ?? 'not_started'), noSort: true },
]
