import { ArrowLeftRight, Landmark, type LucideIcon, Minus, Plus, Printer, Scale, Wallet } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { tabName } from '../../foundation/access/tabs'
import type { BankAccount, CompanySettings, NewRow } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { Segments } from '../../foundation/kit/Segments'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type CrudRowAction, CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { FilterBar } from '../../foundation/lists/filters/FilterBar'
import { ListPage } from '../../foundation/lists/ListPage'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { codesOfNamesakes } from '../../foundation/records/namesakes'
import { useLanguage } from '../../foundation/text/language'
import { roundMoney, SAR } from '../../foundation/text/numbers'
import type { NewExpense } from '../expenses/expensePostings'
import { LatestMovements } from './BalanceCard'
import { type CashBookRow, type CashBookSummary, PAGE_SIZE, type useCashBook } from './cashBook'
import { cashBookColumns } from './cashBookColumns'
import { ManualMovementForm } from './ManualMovementForm'
import { OwnMoneyForm } from './OwnMoneyForm'
import { printMovement } from './printMovement'
import { cashBookText } from './texts'

interface TreasuryPageProps {
  book: ReturnType<typeof useCashBook>
  // Both answer null when nothing was saved.
  addManualTx: (movement: NewRow<'cashbox'>) => Promise<unknown>
  addExpense: (expense: NewExpense) => Promise<unknown>
  bankAccounts: BankAccount[]
  settings: Partial<CompanySettings> | null
  /** Takes back a payment that was a mistake, where the user may. */
  onTakeBack?: (id: string) => Promise<boolean>
  /** The register of vouchers. False where there are none, so that money is entered here; null until that is known. */
  vouchers: ReactNode
  startsWith?: Mode
}

const MODES = ['ledger', 'vouchers'] as const
type Mode = (typeof MODES)[number]

/** The cash book: all money that came in or went out, with the balance behind each movement. */
export function TreasuryPage(props: TreasuryPageProps) {
  const { book, addManualTx, addExpense, bankAccounts, settings, vouchers, onTakeBack } = props
  const { t, lang } = useLanguage()
  const [mode, setMode] = useState<Mode>(props.startsWith ?? 'ledger')
  const [writing, setWriting] = useState(false)
  const [moving, setMoving] = useState(false)
  const { rows, summary, error, range, bar, sort } = book

  const paysStaff = rows.some(({ party_kind }) => party_kind === 'employee')
  const codes = codesOfNamesakes(useSharedTable('employees', paysStaff).rows)
  const columns = useMemo(
    () => cashBookColumns(t, lang, bankAccounts.length > 1, codes),
    [t, lang, bankAccounts, codes],
  )
  const actions: CrudRowAction<CashBookRow>[] = [
    { key: 'print', label: t('view_print'), icon: Printer, onClick: row => printMovement(row, settings) },
    {
      key: 'back',
      label: cashBookText(lang, 'take_back'),
      more: true,
      asks: cashBookText(lang, 'take_back_question'),
      show: ({ goes_back }) => Boolean(onTakeBack) && goes_back,
      onClick: ({ id }) => onTakeBack?.(id),
    },
  ]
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
    <>
      <ListPage
        id="cash"
        title={tabName('journal', 'cashbox', lang)}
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
            {/* Vouchers have buttons of their own. */}
            {!(vouchers && mode === 'vouchers') && (
              <button
                type="button"
                data-testid="own-money-new"
                onClick={() => setMoving(true)}
                className={secondaryBtnCls}
              >
                <ArrowLeftRight aria-hidden className="size-4" />
                {cashBookText(lang, 'own_money')}
              </button>
            )}
            {vouchers === false && addButton('cash-manual-new', primaryBtnCls)}
          </>
        }
        notices={
          Boolean(error && summary) && (
            <Notice tone="risk" role="alert" testId="cash-not-connected">
              {cashBookText(lang, 'not_connected')}
            </Notice>
          )
        }
        figures={
          // Vouchers have figures of their own, and a phone no room for both above them.
          <div className={vouchers && mode === 'vouchers' ? 'max-sm:hidden' : undefined}>
            <CashFigures summary={summary} />
          </div>
        }
        onRetry={error && !summary ? book.retry : undefined}
      >
        {vouchers && mode === 'vouchers' ? (
          vouchers
        ) : (
          <ReportTable
            id="cash-ledger"
            title={tabName('journal', 'cashbox', lang)}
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
            toolbar={<FilterBar {...bar} hideParty placeholder={cashBookText(lang, 'search')} />}
            serverPage={{
              total: summary?.count ?? 0,
              totals: summary ? { incoming: summary.incoming, outgoing: -summary.outgoing } : {},
              page: book.page,
              setPage: book.setPage,
              sort,
              onSort: book.setSort,
            }}
            exportAll={book.readAll}
            extraNotes={
              summary
                ? [`${t('cash_available')}: ${SAR(summary.cash)} · ${t('bank_available')}: ${SAR(summary.bank)}`]
                : []
            }
            rowActions={row => <CrudRowActions id="cash" row={row} actions={actions} />}
          />
        )}
      </ListPage>

      <Modal open={writing} title={t('add_manual_tx')} onClose={() => setWriting(false)}>
        <NewMovement addManualTx={addManualTx} addExpense={addExpense} bankAccounts={bankAccounts} />
      </Modal>
      <Modal open={moving} title={cashBookText(lang, 'own_money')} onClose={() => setMoving(false)}>
        <OwnMoneyForm />
      </Modal>
    </>
  )
}

const closingOf = ({ opening, incoming, outgoing }: CashBookSummary) => roundMoney(opening + incoming + outgoing)

/** What there is in all vaults and banks, and what the chosen rows come to. */
function CashFigures({ summary }: { summary: CashBookSummary | null }) {
  const { t, lang } = useLanguage()
  const [opened, setOpened] = useState<'cash' | 'bank'>()
  const titles = { cash: t('cash_available'), bank: t('bank_available') }
  const figure = (id: string, icon: LucideIcon, label: string, amount: number | null | undefined) => ({
    id,
    icon,
    label,
    value: typeof amount === 'number' ? SAR(amount) : '—',
    warn: Number(amount) < 0,
  })
  const balance = (method: 'cash' | 'bank', icon: LucideIcon) => ({
    ...figure(`balance-${method}`, icon, titles[method], summary?.[method]),
    onClick: () => setOpened(method),
  })
  return (
    <div data-testid="cash-period-summary">
      <FigureRow
        items={[
          balance('cash', Wallet),
          balance('bank', Landmark),
          figure('in', Plus, t('debit_total'), summary?.incoming),
          figure('out', Minus, t('credit_total'), summary?.outgoing),
          figure(
            'net',
            Scale,
            cashBookText(lang, 'net_movement'),
            summary && roundMoney(summary.incoming + summary.outgoing),
          ),
          figure('opening', Scale, t('opening_balance'), summary?.opening),
          figure('closing', Scale, t('closing_balance'), summary && closingOf(summary)),
        ]}
      />
      {opened && <LatestMovements method={opened} title={titles[opened]} onClose={() => setOpened(undefined)} />}
    </div>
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
