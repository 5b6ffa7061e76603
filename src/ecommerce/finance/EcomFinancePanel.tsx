/*
 * Shows the money of the online stores: key figures, breakdowns, past payouts, accepted orders and
 * the account mapping, with a form to record a payout. The filters yield a question for the
 * summary on the server, and their store also narrows the list of orders. Payouts, the mapping and
 * the form share one take, so that a change made in one of them leads to the figures and lists
 * being read again. Summary draws the loaded figures, and orderColumns describes the order table.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { KpiTile } from '../../foundation/dashboard/KpiTile'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { useRereadLists } from '../../foundation/lists/pages/useRereadLists'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { ServerTable, useShortPages } from '../../foundation/lists/table/ServerTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import type { EcomFinanceSummary, MoneyOrder } from '../jsonColumns'
import { moneyOrders } from '../moneyOrders'
import { useIsAccounting } from '../prices/metalBook'
import { ECOM_PAYMENT_METHODS, FULFILMENT_NEXT_STEPS, PAY_STATUSES } from '../statuses'
import { storeTable } from '../storeTables'
import { AccountMapping } from './AccountMapping'
import { MoneyFilters, useMoneyFilters, useStanding } from './MoneyFilters'
import { PastPayouts } from './PastPayouts'
import { PayoutForm } from './PayoutForm'
import { FINANCE_TEXTS, useFinanceText } from './texts'

/** The money of the online stores. Alone, beside no other tabs of theirs, its figures lead nowhere. */
export function EcomFinancePanel({ openTab }: Partial<Pick<HubScreenProps, 'openTab'>>) {
  const { lang } = useLanguage()
  const text = useFinanceText()
  // Decides on three things: the button that records a payout, what PastPayouts offers, and
  // whether accounts can be changed in the mapping.
  const canSettle = useIsAccounting()
  // known separates "no stores" from "not read yet". The record button is hidden only in the first
  // case, so it doesn't vanish while the stores are loading.
  const { rows: stores, known } = useKeptTable(storeTable)
  const { question, ...filters } = useMoneyFilters()
  const summary = useFigures('ecom_finance_summary', question)
  // Takes no filters: the accounts are the same whichever store or period is looked at.
  const status = useFigures('ecom_accounts_status', {})
  // The callback covers the two sets of figures, which version doesn't reach; version is handed to
  // the orders, the past payouts and the payout form. Leaving out status.retry would keep an old
  // code in the mapping after a save.
  const { version, take } = useRereadLists(() => {
    summary.retry()
    status.retry()
  })
  const [recording, setRecording] = useState(false)
  // Kept here because PayoutForm is unmounted when it closes. What one form reports through
  // onRecorded is handed to the next as usual.
  const [usual, setUsual] = useState('')
  // Memoised so that useShortPages gets the same object until the store changes, not a new one on
  // each render. Of the filters, the store alone reaches this list.
  const accepted = useMemo(() => ({ list: 'accepted' as const, store: filters.filters.store }), [filters.filters.store])
  const orders = useShortPages(moneyOrders, accepted, version)

  // Falls back to the id while the stores are still being read, or when the store isn't among
  // them.
  const nameOf = (id: string) => stores.find(one => one.id === id)?.name ?? id
  const { figures: answer } = useStanding(summary.figures, filters.filters)
  // Below, figures are tested before summary.failed, so figures that are at hand stay on screen
  // even if a later read fails.
  const figures = answer?.ok ? answer : null
  // Empty until the status has come, which keeps both the warning and the mapping off the page
  // until then.
  const accounts = status.figures?.ok ? status.figures.accounts : []
  // The codes that aren't in the chart of accounts, each passed through ltr for use inside an
  // Arabic sentence.
  const missing = accounts.filter(({ ok }) => !ok).map(({ code }) => ltr(code))

  return (
    <div data-testid="ecom-finance" className="grid grid-cols-1 gap-4">
      <PageHeading
        title={text('title')}
        actions={
          // The first store brings the accounts that a payout needs.
          canSettle &&
          !(known && stores.length === 0) && (
            <button type="button" data-testid="ecf-record" onClick={() => setRecording(true)} className={primaryBtnCls}>
              <Plus aria-hidden className="size-4" />
              {text('save')}
            </button>
          )
        }
      />
      <MoneyFilters id="ecf" {...filters} />
      {missing.length > 0 && (
        <Notice tone="warn" testId="ecf-missing">
          {text('missing')}
          {missing.join(', ')}
        </Notice>
      )}
      {figures ? (
        <Summary summary={figures} nameOf={nameOf} openTab={openTab} />
      ) : summary.failed ? (
        <NotLoaded id="ecf" onRetry={summary.retry} />
      ) : (
        <ScreenLoading />
      )}
      <PastPayouts version={version} canSettle={canSettle} take={take} />
      <DashCard testId="ecf-accepted" title={text('accepted')}>
        <ServerTable id="ecf-orders" list={orders} columns={orderColumns(lang, nameOf)} empty={text('none')} />
      </DashCard>
      {accounts.length > 0 && <AccountMapping accounts={accounts} canAccounts={canSettle} take={take} />}
      {recording && (
        <PayoutForm
          gateways={figures?.unsettled.map(({ gateway }) => gateway).filter(Boolean) ?? []}
          usual={usual}
          version={version}
          take={take}
          onRecorded={setUsual}
          onClose={() => setRecording(false)}
        />
      )}
    </div>
  )
}

/**
 * openTab is optional because the panel can stand alone, with no tabs beside it.
 */
interface SummaryProps extends Partial<Pick<HubScreenProps, 'openTab'>> {
  summary: EcomFinanceSummary
  nameOf: (store: string) => string
}

/**
 * Finds the payouts by their test id, so renaming that id would leave two tiles without effect and
 * raise no error: the optional call just does nothing.
 */
const showPayouts = () => document.querySelector('[data-testid=ecf-past]')?.scrollIntoView({ behavior: 'smooth' })

function Summary({ summary, nameOf, openTab }: SummaryProps) {
  const { lang } = useLanguage()
  const text = useFinanceText()
  const { sales, advances_open, cod_waiting, waiting_invoice, refunds, settlements, unsettled, book } = summary
  // Undefined without openTab, so the tiles that would lead to the orders get no click handler.
  const toOrders = openTab && (() => openTab('orders'))
  // Each row is text key, shown value, click handler and, for two of them, whether to mark it as
  // bad. The key also forms the test id, and as const keeps it a literal that text accepts. Three
  // orders waiting for an invoice mark their tile, none leaves it plain. The last two tiles scroll
  // within the page, so they work without openTab as well.
  const cards = [
    ['sales', SAR(sales.total), toOrders],
    ['advances_open', SAR(advances_open), toOrders],
    ['cod_waiting', SAR(cod_waiting.amount), toOrders],
    ['waiting_invoice', formatInt(waiting_invoice), toOrders, waiting_invoice > 0],
    ['vat', SAR(sales.vat), toOrders],
    ['refunds', SAR(refunds.amount), toOrders, refunds.count > 0],
    ['net_in_bank', SAR(settlements.net), showPayouts],
    ['gateway_fees', SAR(settlements.fee), showPayouts],
  ] as const
  // Shared by three of the tables below, whose rows therefore all need an orders field. as const
  // keeps 'num' a literal type and not a plain string.
  const count = { key: 'orders', label: text('orders'), type: 'num' } as const
  // The first 'total' names the field of the row; the property total: 'sum' asks the table for a
  // sum of the column.
  const total = { key: 'total', label: text('total'), type: 'money', total: 'sum' } as const
  // Without a book this isn't an array, and the table falls back to no rows and its empty text.
  // The label serves as the row's id. gateway_fees appears here with the balance from the book,
  // while the tile of the same name shows the fees of the settlements.
  const balances = book && [
    { id: text('clearing_balance'), balance: book.clearing },
    { id: text('advances_balance'), balance: book.advances },
    { id: text('gateway_fees'), balance: book.fees },
  ]
  return (
    <>
      <div className="grid grid-cols-2 gap-2 sm:gap-3 lg:grid-cols-4">
        {cards.map(([key, value, onClick, bad]) => (
          <KpiTile key={key} testId={`ecf-kpi-${key}`} label={text(key)} value={value} onClick={onClick} bad={bad} />
        ))}
      </div>
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
        <DashCard testId="ecf-unsettled" title={text('unsettled')}>
          <DataTable
            noSort
            cols={[
              { key: 'gateway', label: text('gateway'), text: one => one.gateway || '—', strong: true },
              count,
              { key: 'amount', label: text('amount'), type: 'money', total: 'sum' },
            ]}
            rows={unsettled}
            empty={text('none')}
          />
        </DashCard>
        <DashCard testId="ecf-book" title={text('book')}>
          <DataTable
            noSort
            cols={[
              { key: 'id', label: text('account'), strong: true },
              { key: 'balance', label: text('balance'), type: 'money' },
            ]}
            rows={balances ?? []}
            empty={text('none')}
          />
        </DashCard>
        <DashCard title={text('by_method')}>
          <DataTable
            noSort
            cols={[
              {
                key: 'method',
                label: text('method'),
                strong: true,
                // Orders can come without a method, and looking up the language on a missing entry
                // would throw, hence the dash.
                text: ({ method }) => (method ? ECOM_PAYMENT_METHODS[method][lang] : '—'),
              },
              count,
              total,
            ]}
            rows={summary.by_method}
            empty={text('none')}
          />
        </DashCard>
        <DashCard title={text('by_store')}>
          <DataTable
            noSort
            cols={[
              { key: 'store_id', label: text('store'), text: one => nameOf(one.store_id), strong: true },
              count,
              total,
            ]}
            rows={summary.by_store}
            empty={text('none')}
          />
        </DashCard>
      </div>
    </>
  )
}

/**
 * A plain function and not a hook, so it takes the language as an argument and reads FINANCE_TEXTS
 * directly. It can stand below the component that uses it, because it is first called on render,
 * when the module has finished loading.
 */
const orderColumns = (lang: Lang, nameOf: (store: string) => string): ReportColumn<MoneyOrder>[] => [
  { key: 'external_id', label: FINANCE_TEXTS(lang, 'order'), strong: true, ltr: true },
  { key: 'store_id', label: FINANCE_TEXTS(lang, 'store'), text: ({ store_id }) => nameOf(store_id) },
  { key: 'total', label: FINANCE_TEXTS(lang, 'total'), type: 'money', card: 'figure' },
  {
    key: 'pay_status',
    label: FINANCE_TEXTS(lang, 'payment'),
    // Relies on PAY_STATUSES having an entry for each status the server sends; an unknown one
    // would throw while the table is drawn.
    text: ({ pay_status }) => PAY_STATUSES[pay_status][lang],
  },
  {
    key: 'fulfil_status',
    label: FINANCE_TEXTS(lang, 'fulfilment'),
    text: ({ fulfil_status }) => FULFILMENT_NEXT_STEPS[fulfil_status][lang],
  },
  { key: 'invoice_number', label: FINANCE_TEXTS(lang, 'invoice'), text: one => one.invoice_number || '—', ltr: true },
]
