import { Plus, Printer } from 'lucide-react'
import { type ReactNode, Suspense, useMemo, useState } from 'react'
import type { BankAccount, CompanySettings, NewRow } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { Modal } from '../../foundation/kit/Modal'
import { Notice } from '../../foundation/kit/Notice'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { PageHeading } from '../../foundation/kit/PageHeading'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { Segments } from '../../foundation/kit/Segments'
import { cardCls, iconBtnCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { FilterBar } from '../../foundation/reports/FilterBar'
import { ReportTable } from '../../foundation/reports/ReportTable'
import { roundMoney } from '../../foundation/reports/series'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { NewExpense } from '../expenses/expensePostings'
import { BalanceCard } from './BalanceCard'
import { type CashBookSummary, PAGE_SIZE, type useCashBook } from './cashBook'
import { cashBookColumns } from './cashBookColumns'
import { ManualMovementForm } from './ManualMovementForm'
import { printMovement } from './printMovement'
import { cashBookText } from './texts'

interface TreasuryPageProps {
  book: ReturnType<typeof useCashBook>
  // Both answer null when nothing was saved.
  addManualTx: (movement: NewRow<'cashbox'>) => Promise<unknown>
  addExpense: (expense: NewExpense) => Promise<unknown>
  bankAccounts: BankAccount[]
  settings: Partial<CompanySettings> | null
  /** The register of vouchers. False where there are none, so that money is entered here; null until that is known. */
  vouchers: ReactNode
  startsWith?: Mode
}

const MODES = ['ledger', 'vouchers'] as const
type Mode = (typeof MODES)[number]

/** The cash book: all money that came in or went out, with the balance behind each movement. */
export function TreasuryPage(props: TreasuryPageProps) {
  const { book, addManualTx, addExpense, bankAccounts, settings, vouchers } = props
  const { t, lang } = useLanguage()
  const [mode, setMode] = useState<Mode>(props.startsWith ?? 'ledger')
  const [writing, setWriting] = useState(false)
  const { rows, summary, error, range, bar, sort } = book

  const columns = useMemo(() => cashBookColumns(t, lang), [t, lang])
  const closing = summary && closingOf(summary)
  const none = summary?.count === 0 && !bar.q && !range.from && !range.to

  // The balances stand where the book begins and where it ends, whichever comes first.
  const ends = !none &&
    summary && [
      { label: t('opening_balance'), values: { balance: summary.opening } },
      { label: t('closing_balance'), values: { balance: closing } },
    ]
  const [opening, last] = (ends && (sort.dir === 'asc' ? ends : ends.toReversed())) || []

  const addButton = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setWriting(true)} className={look}>
      <Plus aria-hidden className="size-4" />
      {t('add_manual_tx')}
    </button>
  )

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeading
        title={t('tab_ledger_cashbox')}
        subtitle={error ? undefined : cashBookText(lang, 'live')}
        actions={
          <>
            {vouchers && (
              <Segments
                label={cashBookText(lang, 'mode')}
                options={MODES.map(key => ({ key, label: cashBookText(lang, key) }))}
                selected={mode}
                onSelect={setMode}
                testId="cash-mode"
              />
            )}
            {vouchers === false && addButton('cash-manual-new', primaryBtnCls)}
          </>
        }
      />
      {error && !summary ? (
        <NotLoaded id="cash" onRetry={book.retry} />
      ) : (
        <>
          {error && (
            <Notice tone="risk" role="alert" testId="cash-not-connected">
              {cashBookText(lang, 'not_connected')}
            </Notice>
          )}
          <div className="grid gap-2 sm:grid-cols-2 sm:gap-3">
            <BalanceCard method="cash" title={t('cash_available')} amount={summary?.cash} />
            <BalanceCard method="bank" title={t('bank_available')} amount={summary?.bank} />
          </div>
          <PeriodSummary summary={summary} />
          {vouchers && mode === 'vouchers' ? (
            <Suspense fallback={<ScreenLoading />}>{vouchers}</Suspense>
          ) : (
            <ReportTable
              id="cash-ledger"
              title={t('tab_ledger_cashbox')}
              exportName="cash-ledger"
              index
              orientation="landscape"
              pageSize={PAGE_SIZE}
              empty={t(summary ? 'no_tx_in_range' : 'ss_loading')}
              first={
                none && {
                  action: vouchers ? (
                    <button type="button" onClick={() => setMode('vouchers')} className={secondaryBtnCls}>
                      {cashBookText(lang, 'vouchers')}
                    </button>
                  ) : (
                    vouchers === false && addButton('cash-manual-first', secondaryBtnCls)
                  ),
                }
              }
              columns={columns}
              rows={rows}
              period={range}
              filters={[[t('search'), bar.q]]}
              opening={opening}
              closing={last}
              toolbar={
                <div className="max-sm:w-full">
                  <FilterBar {...bar} hideParty placeholder={cashBookText(lang, 'search')} />
                </div>
              }
              serverPage={{
                total: summary?.count ?? 0,
                totals: summary ? { incoming: summary.incoming, outgoing: -summary.outgoing } : {},
                ...{ page: book.page, setPage: book.setPage, sort, onSort: book.setSort },
              }}
              exportAll={book.readAll}
              extraNotes={
                summary
                  ? [`${t('cash_available')}: ${SAR(summary.cash)} · ${t('bank_available')}: ${SAR(summary.bank)}`]
                  : []
              }
              rowActions={row => (
                <button
                  type="button"
                  data-testid={`cash-print-${row.id}`}
                  title={t('view_print')}
                  aria-label={t('view_print')}
                  onClick={() => printMovement(row, { settings, t, lang })}
                  className={iconBtnCls}
                >
                  <Printer aria-hidden className="size-4" />
                </button>
              )}
            />
          )}
        </>
      )}

      <Modal open={writing} title={t('add_manual_tx')} onClose={() => setWriting(false)}>
        <NewMovement addManualTx={addManualTx} addExpense={addExpense} bankAccounts={bankAccounts} />
      </Modal>
    </div>
  )
}

const closingOf = ({ opening, incoming, outgoing }: CashBookSummary) => roundMoney(opening + incoming + outgoing)

/** What the chosen rows come to, between the balance before and the balance behind them. */
function PeriodSummary({ summary }: { summary: CashBookSummary | null }) {
  const { t, lang } = useLanguage()
  const figures: [string, number | null | undefined][] = [
    [t('opening_balance'), summary?.opening],
    [t('debit_total'), summary?.incoming],
    [t('credit_total'), summary?.outgoing],
    [cashBookText(lang, 'net_movement'), summary && roundMoney(summary.incoming + summary.outgoing)],
    [t('closing_balance'), summary && closingOf(summary)],
  ]
  return (
    <dl
      data-testid="cash-period-summary"
      className={`${cardCls} flex flex-wrap gap-x-6 gap-y-1 px-4 py-2.5 max-sm:flex-col sm:gap-y-2`}
    >
      {figures.map(([label, amount]) => (
        <div key={label} className="flex min-w-max grow items-baseline justify-between gap-3 sm:block sm:basis-0">
          <dt className="text-slate-600 text-xs leading-5">{label}</dt>
          <dd className={`font-semibold max-xl:text-sm ${Number(amount) < 0 ? 'text-rose-700' : 'text-slate-900'}`}>
            {typeof amount === 'number' ? SAR(amount) : '—'}
          </dd>
        </div>
      ))}
    </dl>
  )
}

function NewMovement(props: Pick<TreasuryPageProps, 'addManualTx' | 'addExpense' | 'bankAccounts'>) {
  const { figures } = useFigures('vault_names', {})
  return (
    <ManualMovementForm
      onSaveManual={props.addManualTx}
      onSaveExpense={props.addExpense}
      knownVaults={figures ?? []}
      bankAccountNames={props.bankAccounts.map(({ bank_name }) => bank_name)}
    />
  )
}
