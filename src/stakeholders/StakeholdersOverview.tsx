import { Banknote, Clock, HandCoins, Landmark, Scale, Users } from 'lucide-react'
import { useMemo } from 'react'
import { tenantContext } from '../foundation/backend/tenantContext'
import { DashCard } from '../foundation/dashboard/DashCard'
import type { KpiDetail } from '../foundation/dashboard/KpiDetailModal'
import { KpiGrid } from '../foundation/dashboard/KpiGrid'
import { Notice } from '../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../foundation/kit/screens/hub'
import { NotLoaded } from '../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../foundation/kit/screens/ScreenLoading'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { DataTable } from '../foundation/lists/table/DataTable'
import { useStore } from '../foundation/store'
import { sumMoney } from '../foundation/tax/invoiceMaths'
import { todayISO } from '../foundation/text/dates'
import { fillCounts } from '../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../foundation/text/language'
import { apart } from '../foundation/text/ltr'
import { formatInt, SAR } from '../foundation/text/numbers'
import { SETTLED, type StakeholderSummary, stakeholderSummaries } from './accounts/accounts'
import { percentColumn } from './percentColumn'
import { expiringRecords } from './settings'
import { partiesOn, shareSumIssues } from './shares'
import { useAccounts, useContracts, useDocuments, useParties, useRules, useShares } from './stakeholderTables'
import { partnerText } from './texts'

/** What the partners hold and what is owed to them today, with whatever needs attention. */
export function StakeholdersOverview({ openTab }: HubScreenProps) {
  const { lang } = useLanguage()
  const [parties, shares, contracts, documents] = [useParties(), useShares(), useContracts(), useDocuments()]
  const rules = useRules()
  const hasJournal = useStore(tenantContext, ({ p5a }) => p5a === true)
  const { figures: accounts, failed, retry } = useAccounts()
  const columns = useMemo(() => summaryColumns(lang), [lang])
  const today = todayISO()
  const text = (key: Parameters<typeof partnerText>[1], values = {}) => fillCounts(partnerText(lang, key), values)

  if (failed) return <NotLoaded id="stk-overview" onRetry={retry} />
  if (!accounts) return <ScreenLoading />

  const active = parties.rows.filter(party => party.active)
  const summaries = stakeholderSummaries(active, accounts, shares.rows, today)
  const owed = summaries.filter(({ balance }) => balance > 0)
  const owing = summaries.filter(({ balance }) => balance < 0)
  const waiting = sumMoney(accounts, account => account.waiting)
  const unbooked = hasJournal ? sumMoney(accounts, account => account.unbooked) : 0
  const owes = -sumMoney(owing, ({ balance }) => balance)
  const expiring = {
    contracts: expiringRecords(contracts.rows, row => row.end_date, rules.contract_alert_days, today),
    documents: expiringRecords(documents.rows, row => row.expires_on, rules.contract_alert_days, today),
  }

  const alerts = [
    ...shareSumIssues(partiesOn(active, shares.rows, today)).map(({ code, value }) => ({
      text: text(code, { value }),
      tab: 'parties',
    })),
    ...owing.flatMap(({ name, balance }) =>
      balance < -SETTLED
        ? [{ text: text('owes_amount', { name: apart(name), amount: SAR(-balance) }), tab: 'ledger', risk: true }]
        : [],
    ),
    { n: expiring.contracts.length, text: text('contracts_expiring', { n: expiring.contracts.length }), tab: 'docs' },
    { n: expiring.documents.length, text: text('documents_expiring', { n: expiring.documents.length }), tab: 'docs' },
    { n: unbooked, text: text('unbooked', { n: formatInt(unbooked) }), tab: 'ledger' },
    { n: waiting, text: text('waiting', { n: formatInt(waiting) }), tab: 'ledger' },
  ].filter(alert => !('n' in alert) || Number(alert.n) > 0)

  const detail = (
    title: string,
    rows: StakeholderSummary[],
    key: 'capital' | 'balance',
    tab: string,
  ): KpiDetail<StakeholderSummary> => ({
    title,
    rows,
    cols: columns.filter(column => column.key === 'name' || column.key === key),
    onRow: () => openTab(tab),
  })

  return (
    <div data-testid="stk-overview" className="grid grid-cols-1 gap-4">
      <KpiGrid
        items={[
          {
            id: 'n',
            icon: Users,
            label: text('stakeholders'),
            value: formatInt(active.length),
            onClick: () => openTab('parties'),
          },
          {
            id: 'cap',
            icon: Landmark,
            label: text('total_capital'),
            value: SAR(sumMoney(summaries, ({ capital }) => capital)),
            detail: detail(
              text('total_capital'),
              summaries.filter(({ capital }) => capital !== 0),
              'capital',
              'parties',
            ),
          },
          {
            id: 'wd',
            icon: Banknote,
            label: text('year_withdrawals'),
            value: SAR(sumMoney(accounts, account => account.withdrawn_this_year)),
            onClick: () => openTab('ledger'),
          },
          {
            id: 'owed',
            icon: HandCoins,
            label: text('owed_to_them'),
            value: SAR(sumMoney(owed, ({ balance }) => balance)),
            detail: detail(text('owed_to_them'), owed, 'balance', 'ledger'),
          },
          {
            id: 'owes',
            icon: Scale,
            label: text('they_owe_company'),
            value: SAR(owes),
            warn: owes > 0,
            detail: detail(text('they_owe'), owing, 'balance', 'ledger'),
          },
          {
            id: 'pend',
            icon: Clock,
            label: text('waiting_approval'),
            value: formatInt(waiting),
            warn: waiting > 0,
            onClick: () => openTab('ledger'),
          },
        ]}
      />
      {alerts.length > 0 && (
        <DashCard testId="stk-alerts" title={text('alerts')}>
          <ul className="grid gap-1.5">
            {alerts.map(alert => (
              <li key={alert.text}>
                <button type="button" onClick={() => openTab(alert.tab)} className="w-full cursor-pointer text-start">
                  <Notice tone={'risk' in alert ? 'risk' : 'warn'}>{alert.text}</Notice>
                </button>
              </li>
            ))}
          </ul>
        </DashCard>
      )}
      <DashCard testId="stk-summaries" title={text('stakeholders')}>
        <DataTable cols={columns} rows={summaries} empty={text('start_here')} />
      </DashCard>
    </div>
  )
}

const summaryColumns = (lang: Lang): ReportColumn<StakeholderSummary>[] => [
  { key: 'name', label: partnerText(lang, 'name'), strong: true },
  percentColumn('ownership', partnerText(lang, 'ownership')),
  percentColumn('profit', partnerText(lang, 'profit')),
  { key: 'capital', label: partnerText(lang, 'capital'), type: 'money' },
  { key: 'contributions', label: partnerText(lang, 'contributions'), type: 'money' },
  { key: 'profit_share', label: partnerText(lang, 'profit_shares'), type: 'money' },
  { key: 'withdrawals', label: partnerText(lang, 'withdrawals'), type: 'money' },
  { key: 'balance', label: partnerText(lang, 'balance'), type: 'money', card: 'figure' },
]
