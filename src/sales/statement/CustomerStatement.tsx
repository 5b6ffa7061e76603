import { Activity, useDeferredValue, useMemo, useRef, useState } from 'react'
import { CustomerPicker } from '../../crm/CustomerPicker'
import type { Customer } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { KpiTile } from '../../foundation/kit/dashboard/KpiTile'
import { EmptyNote } from '../../foundation/kit/EmptyNote'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { PageHeading } from '../../foundation/kit/PageHeading'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { Segments } from '../../foundation/kit/Segments'
import { cardCls } from '../../foundation/kit/theme'
import { FilterBar } from '../../foundation/reports/FilterBar'
import type { DateRange } from '../../foundation/reports/periods'
import { ReportButtons } from '../../foundation/reports/ReportButtons'
import { ReportTable } from '../../foundation/reports/ReportTable'
import { mergeReportExtension } from '../../foundation/reports/reportExtension'
import { reportSettings } from '../../foundation/reports/reportSettings'
import type { ReportSpec } from '../../foundation/reports/reportSpec'
import { usePeriodFilter } from '../../foundation/reports/usePeriodFilter'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { CustomerBalances } from './CustomerBalances'
import type { CustomerStatementFigures } from './jsonColumns'
import { StatementOptions } from './StatementOptions'
import { filterStatementLines, type StatementFilter } from './statementLines'
import { balanceSide, statementReportSpec, statementSection } from './statementReport'
import { filterText, statementText } from './texts'

interface CustomerStatementProps {
  customers: Customer[]
  /** The id of the customer that the screen was opened for, or ''. */
  focus?: string
}

/** The account of one customer, on the screen and on paper; and those of all. */
export function CustomerStatement({ customers, focus = '' }: CustomerStatementProps) {
  const { lang } = useLanguage()
  const [view, setView] = useState<'statement' | 'balances'>('statement')
  const [chosen, setChosen] = useState(focus)
  const [balancesOpened, setBalancesOpened] = useState(false)

  function open(id: string) {
    setChosen(id)
    setView('statement')
  }

  return (
    <section data-testid="customer-statement" className="grid grid-cols-1 gap-3">
      <div className="flex">
        <Segments
          options={(['statement', 'balances'] as const).map(key => ({ key, label: filterText(lang, key) }))}
          selected={view}
          onSelect={next => {
            setView(next)
            if (next === 'balances') setBalancesOpened(true)
          }}
          testId="stmt-view"
        />
      </div>
      {/* Each keeps its period and filters while the other is looked at. */}
      <Activity mode={view === 'statement' ? 'visible' : 'hidden'}>
        <div className="grid grid-cols-1 gap-3">
          <StatementOf customers={customers} chosen={chosen} onChoose={setChosen} />
        </div>
      </Activity>
      {balancesOpened && (
        <Activity mode={view === 'balances' ? 'visible' : 'hidden'}>
          <CustomerBalances onOpen={open} />
        </Activity>
      )}
    </section>
  )
}

interface StatementOfProps {
  customers: Customer[]
  chosen: string
  onChoose: (id: string) => void
}

const NO_ROWS: never[] = []

function StatementOf({ customers, chosen, onChoose }: StatementOfProps) {
  const { lang } = useLanguage()
  const { range, bar } = usePeriodFilter(NO_ROWS, { id: 'stmt', initialPeriod: 'year' })
  const [filter, setFilter] = useState<StatementFilter>({})
  const q = useDeferredValue(bar.q)
  const customer = customers.find(({ id }) => id === chosen)
  return (
    <>
      <PageHeading title={statementText(lang, 'title')} subtitle={statementText(lang, 'sub')} />
      <div className="w-full sm:max-w-md">
        <CustomerPicker
          data-testid="stmt-customer"
          aria-label={statementText(lang, 'cust')}
          placeholder={statementText(lang, 'find')}
          customers={customers}
          value={chosen}
          onChoose={onChoose}
        />
      </div>
      <FilterBar {...bar} hideParty placeholder={filterText(lang, 'search')} />
      <StatementOptions filter={filter} onChange={setFilter} />
      {!chosen && (
        <div data-testid="stmt-none" className={cardCls}>
          <EmptyNote text={statementText(lang, 'none')} />
        </div>
      )}
      {customer && <Statement key={chosen} customer={customer} period={range} filter={{ ...filter, q }} />}
    </>
  )
}

interface StatementProps {
  customer: Customer
  period: DateRange
  filter: StatementFilter
}

function Statement({ customer, period, filter }: StatementProps) {
  const { lang } = useLanguage()
  const { figures, failed, retry } = useFigures('customer_statement', {
    ...{ p_customer: customer.id, p_from: period.from || null, p_to: period.to || null },
  })
  const table = useRef<() => ReportSpec>(null)
  const { kinds, method, hideCashPairs, q } = filter
  const lines = useMemo(
    () => filterStatementLines(figures?.rows ?? NO_ROWS, { kinds, method, hideCashPairs, q }, lang),
    [figures, kinds, method, hideCashPairs, q, lang],
  )
  const section = useMemo(() => figures && statementSection(figures, lines, lang), [figures, lines, lang])

  if (!figures || !section) return failed ? <NotLoaded id="stmt" onRetry={retry} /> : <ScreenLoading />

  const isFiltered = lines.length < figures.rows.length
  const document = () =>
    statementReportSpec({
      ...{ customer, statement: figures, lines, period, lang, settings: reportSettings() },
      filterNote: isFiltered ? filterText(lang, 'filtered') : undefined,
    })
  return (
    <>
      <StatementFigures {...figures} />
      <ClosingBalance closing={figures.closing} limit={customer.credit_limit} />
      {isFiltered && (
        <p data-testid="stmt-filtered" className="text-slate-600 text-sm leading-5">
          {filterText(lang, 'filtered')} ({filterText(lang, 'shown')}: {formatInt(lines.length)} /{' '}
          {formatInt(figures.rows.length)})
        </p>
      )}
      <ReportTable
        id="stmt-table"
        noExport
        optionsOnly
        rowKey=""
        rowTestId="stmt-row"
        rowProps={({ kind }) => ({ 'data-kind': kind })}
        specRef={table}
        {...section}
        toolbar={
          <ReportButtons
            report={() => mergeReportExtension(document(), table.current)}
            exportName={`statement-${customer.name}`}
            testIds={{ print: 'stmt-print', xlsx: 'stmt-xlsx', csv: 'stmt-csv' }}
          />
        }
      />
    </>
  )
}

function StatementFigures({ opening, totals }: Pick<CustomerStatementFigures, 'opening' | 'totals'>) {
  const { lang } = useLanguage()
  const figures = [
    ['open', statementText(lang, 'open'), opening],
    ['debit', filterText(lang, 'tDebit'), totals.debit],
    ['credit', filterText(lang, 'tCredit'), totals.credit],
    ['inv', statementText(lang, 'invoices'), totals.invoices],
    ['pay', statementText(lang, 'payments'), totals.payments],
    ['ret', statementText(lang, 'returns'), totals.returns],
  ] as const
  return (
    <div className="grid grid-cols-2 gap-2 sm:gap-3 md:grid-cols-3 2xl:grid-cols-6">
      {figures.map(([key, label, amount]) => (
        <KpiTile key={key} testId={`stmt-${key}`} label={label} value={SAR(amount)} />
      ))}
    </div>
  )
}

const SIDE_CLS = {
  due: 'border-rose-200 bg-rose-50 text-rose-800',
  owed: 'border-emerald-200 bg-emerald-50 text-emerald-800',
  zero: 'border-slate-200 bg-white text-slate-800',
}

/** What is owed by the end of the period, and what that leaves of the credit limit. */
function ClosingBalance({ closing, limit }: { closing: number; limit: number | null }) {
  const { lang } = useLanguage()
  const side = balanceSide(closing)
  return (
    <div
      className={`flex flex-wrap items-center justify-between gap-x-6 gap-y-1 rounded-xl border px-4 py-3 ${SIDE_CLS[side]}`}
    >
      <p className="text-sm leading-6">
        <strong className="font-semibold">{statementText(lang, 'close')}</strong> — {statementText(lang, side)}
        {limit ? (
          <span className="text-slate-700">
            {` · ${filterText(lang, 'limit')}: ${SAR(limit)} · ${filterText(lang, 'avail')}: ${SAR(Math.max(limit - closing, 0))}`}
          </span>
        ) : null}
      </p>
      <strong data-testid="stmt-close" className="font-semibold text-2xl">
        {SAR(closing)}
      </strong>
    </div>
  )
}
