import { LockKeyhole, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { PlatformExpense, PlatformRevenue } from '../../foundation/backend/schema'
import { ColourSquare } from '../../foundation/charts/ColourSquare'
import { isOutage, tellFailure } from '../../foundation/forms/saveMessages'
import { Badge } from '../../foundation/kit/Badge'
import { showToast } from '../../foundation/kit/notices/toasts'
import { Segments } from '../../foundation/kit/Segments'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { COCKPIT_CATEGORIES } from '../money/platformFlows'
import { flowText } from '../money/texts'
import { planName } from '../plans'
import { consoleText } from '../texts'
import { type LedgerDraft, LedgerEntryForm } from './LedgerEntryForm'
import { ledgerText, PAYMENT_METHODS } from './texts'
import { useLatestRows } from './useLatestRows'

export type LedgerSide = 'revenue' | 'expenses'

/** Payments and expenses of the operator, noted by hand, with the latest of each. */
export function PlatformLedger() {
  const { lang, t } = useLanguage()
  const [side, setSide] = useState<LedgerSide>('revenue')
  const [adding, setAdding] = useState(false)
  // What is noted next is mostly of the same day and kind.
  const [next, setNext] = useState<LedgerDraft>(() => ({
    date: todayISO(),
    tenant_email: '',
    plan: '',
    method: 'bank_transfer',
    category: 'cloud',
    description: '',
    amount: '',
  }))
  const revenue = useLatestRows('platform_revenue')
  const expenses = useLatestRows('platform_expenses')
  const { rows, reload, onRetry } = side === 'revenue' ? revenue : expenses
  const columns = useMemo(() => ({ revenue: revenueColumns(lang), expenses: expenseColumns(lang) }), [lang])

  async function listSaved(following: LedgerDraft) {
    setNext(following)
    await reload()
  }

  async function remove({ id }: { id: string }) {
    const table = side === 'revenue' ? 'platform_revenue' : 'platform_expenses'
    const { error } = await supabase.from(table).delete().eq('id', id)
    if (error) tellFailure(error)
    else showToast(ledgerText(lang, 'deleted'), 'success')
    if (!isOutage(error)) await reload()
    return !error
  }

  function rowActions(row: PlatformRevenue | PlatformExpense) {
    const reason = whyItStays(row)
    return reason ? (
      <span className="ms-auto grid size-8 place-content-center text-slate-500 pointer-coarse:size-10">
        <LockKeyhole role="img" aria-label={ledgerText(lang, reason)} className="size-4">
          <title>{ledgerText(lang, reason)}</title>
        </LockKeyhole>
      </span>
    ) : (
      <CrudRowActions id="ledger" row={row} actions={[]} onDelete={remove} />
    )
  }
  const table = {
    id: 'ledger',
    noExport: true,
    pageSize: 25,
    empty: rows ? ledgerText(lang, 'none') : t('ss_loading'),
    rowActions,
    toolbar: (
      <Segments
        label={consoleText(lang, 'nav_ledger')}
        testId="ledger-tab"
        options={(['revenue', 'expenses'] as const).map(key => ({ key, label: ledgerText(lang, key) }))}
        selected={side}
        onSelect={setSide}
      />
    ),
  }
  return (
    <ListPage
      id="ledger"
      title={consoleText(lang, 'nav_ledger')}
      onRetry={onRetry}
      actions={
        <button type="button" data-testid="ledger-add" onClick={() => setAdding(true)} className={primaryBtnCls}>
          <Plus aria-hidden className="size-4" />
          {ledgerText(lang, side === 'revenue' ? 'add_revenue' : 'add_expense')}
        </button>
      }
    >
      <div data-testid="ledger-table">
        {side === 'revenue' ? (
          <ReportTable key="revenue" {...table} columns={columns.revenue} rows={revenue.rows ?? []} />
        ) : (
          <ReportTable key="expenses" {...table} columns={columns.expenses} rows={expenses.rows ?? []} />
        )}
      </div>
      {adding && <LedgerEntryForm side={side} begun={next} onSaved={listSaved} onClose={() => setAdding(false)} />}
    </ListPage>
  )
}

/** Nothing for what can be deleted. */
function whyItStays(row: PlatformRevenue | PlatformExpense) {
  if (!('source' in row)) return null
  if (row.source === 'gateway') return 'immutable'
  return row.invoice_net === null ? null : 'invoiced_payment_stays'
}

const dateColumn = (lang: Lang) => ({ key: 'date', label: ledgerText(lang, 'date'), type: 'date' }) as const
const amountColumn = (lang: Lang) =>
  ({
    key: 'amount',
    label: ledgerText(lang, 'amount'),
    type: 'money',
    strong: true,
    value: ({ amount }: { amount: number }) => Math.abs(amount),
  }) as const

const methodName = (lang: Lang, method: string | null): string =>
  Object.entries(PAYMENT_METHODS).find(([key]) => key === method)?.[1][lang] ?? method ?? ''

const revenueColumns = (lang: Lang): ReportColumn<PlatformRevenue>[] => [
  dateColumn(lang),
  { key: 'tenant_email', label: consoleText(lang, 'email'), ltr: true, strong: true },
  { key: 'plan', label: consoleText(lang, 'plan'), text: ({ plan }) => planName(lang, plan) },
  {
    key: 'method',
    label: ledgerText(lang, 'method'),
    text: ({ method }) => methodName(lang, method),
    render: ({ method, source }) =>
      source === 'gateway' ? (
        <Badge tone="info" text={[method, ledgerText(lang, 'auto')].filter(Boolean).join(' · ')} />
      ) : (
        methodName(lang, method) || '—'
      ),
  },
  amountColumn(lang),
]

const expenseColumns = (lang: Lang): ReportColumn<PlatformExpense>[] => [
  dateColumn(lang),
  {
    key: 'category',
    label: ledgerText(lang, 'category'),
    strong: true,
    text: ({ category }) => flowText(lang, category),
    render: ({ category }) => (
      <span className="inline-flex items-center gap-2">
        <ColourSquare colour={COCKPIT_CATEGORIES.find(({ key }) => key === category)?.colour} />
        {flowText(lang, category)}
      </span>
    ),
  },
  { key: 'description', label: ledgerText(lang, 'description') },
  amountColumn(lang),
]
