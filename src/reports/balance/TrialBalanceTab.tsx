import { useImperativeHandle, useMemo, useRef, useState } from 'react'
import { useChartOfAccountsSource } from '../../accounting/chartOfAccounts/useChartOfAccountsSource'
import { LedgerHealthBanner } from '../../accounting/ledgerTools/LedgerHealthBanner'
import { useFigures } from '../../foundation/backend/useFigures'
import { Notice } from '../../foundation/kit/Notice'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { Segments } from '../../foundation/kit/Segments'
import { ReportTable } from '../../foundation/reports/ReportTable'
import { mergeReportExtension } from '../../foundation/reports/reportExtension'
import { reportSettings } from '../../foundation/reports/reportSettings'
import type { ReportSpec } from '../../foundation/reports/reportSpec'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import type { ReportTabProps } from '../reportTab'
import { balanceText } from './texts'
import { computeTrialBalance, journalTrialBalance } from './trialBalance'
import { TRIAL_BALANCE_COLUMNS, trialBalanceReport, trialBalanceRows } from './trialBalanceReport'

type TabParts = Pick<ReportTabProps, 'period' | 'output'>

/** What stands on each account, by the journal where there is one, or by the documents alone. */
export function TrialBalanceTab({ period, output }: ReportTabProps) {
  const { lang } = useLanguage()
  const [chosen, setChosen] = useState<'journal' | 'derived'>('journal')
  const { figures: hasJournal, failed } = useFigures('has_journal', {})
  if (hasJournal === null && !failed) return <ScreenLoading />

  const Balance = hasJournal && chosen === 'journal' ? JournalBalance : DerivedBalance
  return (
    <div className="grid grid-cols-1 gap-3">
      {hasJournal && (
        <div data-testid="rep-tb-source" className="flex">
          <Segments
            label={balanceText(lang, 'source')}
            testId="rep-tb-src"
            options={[
              { key: 'journal', label: balanceText(lang, 'from_journal') },
              { key: 'derived', label: balanceText(lang, 'derived') },
            ]}
            selected={chosen}
            onSelect={setChosen}
          />
        </div>
      )}
      <Balance period={period} output={output} />
    </div>
  )
}

function JournalBalance({ period, output }: TabParts) {
  const { lang } = useLanguage()
  const { nameOf } = useChartOfAccountsSource()
  const { to } = period
  const { figures, failed, retry } = useFigures('journal_balances', { p_to: to || null })
  const balance = useMemo(() => figures && journalTrialBalance(figures), [figures])
  return (
    <>
      <LedgerHealthBanner to={to} />
      <p data-testid="rep-tb-journal-note" className="text-slate-600 text-sm leading-6">
        {to ? fillTemplate(balanceText(lang, 'journal_note'), { to: ltr(to) }) : balanceText(lang, 'journal_note_open')}
      </p>
      {balance ? (
        <BalanceTable {...{ balance, nameOf, period, output }} asOf={to} />
      ) : failed ? (
        <NotLoaded id="rep-tb" onRetry={retry} />
      ) : (
        <ScreenLoading />
      )}
    </>
  )
}

function DerivedBalance({ period, output }: TabParts) {
  const { t, tryText } = useLanguage()
  const { from, to } = period
  const { figures, failed, retry } = useFigures('derived_balance', { p_from: from || null, p_to: to || null })
  const balance = useMemo(() => figures && computeTrialBalance(figures), [figures])
  return (
    <>
      <Notice tone="warn">{t('trial_balance_disclaimer')}</Notice>
      {balance ? (
        <BalanceTable {...{ balance, period, output }} nameOf={tryText} />
      ) : failed ? (
        <NotLoaded id="rep-tb" onRetry={retry} />
      ) : (
        <ScreenLoading />
      )}
    </>
  )
}

interface BalanceTableProps extends TabParts {
  balance: ReturnType<typeof journalTrialBalance>
  nameOf: (name: string) => string
  asOf?: string
}

function BalanceTable({ balance, nameOf, period, output, asOf }: BalanceTableProps) {
  const { lang } = useLanguage()
  const table = useRef<() => ReportSpec>(null)
  const rows = useMemo(() => trialBalanceRows(balance.accounts, nameOf), [balance, nameOf])
  useImperativeHandle(output, () => () => {
    const { accounts, totalDebit, totalCredit } = balance
    const document = { lang, settings: reportSettings(), ...period, accounts, totalDebit, totalCredit, nameOf, asOf }
    return mergeReportExtension(trialBalanceReport(document), table.current)
  })
  return (
    <ReportTable
      id="rep-tb-table"
      rowKey="code"
      columns={TRIAL_BALANCE_COLUMNS}
      rows={rows}
      index
      noExport
      optionsOnly
      specRef={table}
    />
  )
}
