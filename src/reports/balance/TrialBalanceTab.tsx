import { type ReactNode, useContext, useMemo } from 'react'
import { useChartOfAccountsSource } from '../../accounting/chartOfAccounts/useChartOfAccountsSource'
import { LedgerHealthBanner } from '../../accounting/ledgerTools/LedgerHealthBanner'
import { mayShow } from '../../foundation/access/views'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { WorkspaceContext } from '../../foundation/workspace'
import { ReportFigures } from '../ReportFigures'
import type { BuiltReport } from '../reportHead'
import type { ReportTabProps } from '../reportTab'
import { MainTable } from '../SectionTable'
import { useReport } from '../useReport'
import { BalanceSource } from './BalanceSource'
import { balanceText } from './texts'
import { computeTrialBalance, journalTrialBalance } from './trialBalance'
import { trialBalanceReport } from './trialBalanceReport'

type TabParts = Pick<ReportTabProps, 'period' | 'output'>
type TrialBalanceTabProps = TabParts & Pick<ReportTabProps, 'choices' | 'choose'>

/** What stands on each account, by the journal where there is one, or by the documents alone. */
export function TrialBalanceTab({ period, choices, choose, output }: TrialBalanceTabProps) {
  return (
    <BalanceSource
      id="rep-tb"
      choices={choices}
      choose={choose}
      journal={<JournalBalance period={period} output={output} />}
      derived={<DerivedBalance period={period} output={output} />}
    />
  )
}

function JournalBalance({ period: { to }, output }: TabParts) {
  const { lang } = useLanguage()
  const { nameOf } = useChartOfAccountsSource()
  const workspace = useContext(WorkspaceContext)
  const goTab = workspace && mayShow('journal', workspace.access.views) ? workspace.navigation.goTab : undefined
  const openAccount = useMemo(
    () => goTab && ((code: string) => goTab('journal', { tab: 'journal', openId: code })),
    [goTab],
  )
  // Balances hold all that was posted before.
  const balances = useReport('journal_balances', { from: '', to })
  const note = (last: string) => (
    <span data-testid="rep-tb-journal-note">
      {last
        ? fillTemplate(balanceText(lang, 'journal_note'), { to: ltr(last) })
        : balanceText(lang, 'journal_note_open')}
    </span>
  )
  return (
    <>
      <LedgerHealthBanner to={to} />
      <ReportFigures id="rep-tb" report={balances}>
        {({ figures, period }) => (
          <BalanceTable
            figures={figures}
            balanceOf={journalTrialBalance}
            asOf={period.to}
            note={note(period.to)}
            period={period}
            nameOf={nameOf}
            onAccount={openAccount}
            output={output}
          />
        )}
      </ReportFigures>
    </>
  )
}

function DerivedBalance({ period, output }: TabParts) {
  const { t, tryText } = useLanguage()
  const sums = useReport('derived_balance', period)
  return (
    <>
      <Notice tone="warn">{t('trial_balance_disclaimer')}</Notice>
      <ReportFigures id="rep-tb" report={sums}>
        {answer => <BalanceTable {...answer} balanceOf={computeTrialBalance} nameOf={tryText} output={output} />}
      </ReportFigures>
    </>
  )
}

/** The report with the name of each account as a button. */
function withLinks(report: BuiltReport, onAccount: (code: string) => void): BuiltReport {
  const [{ columns = [], ...section }] = report.sections
  const linked = columns.map(column => ({
    ...column,
    ...(column.key === 'name' && {
      isLink: () => true,
      render: (row: object) => (
        <button
          type="button"
          onClick={() => onAccount(String(Reflect.get(row, 'code')))}
          className="cursor-pointer text-start hover:text-brand hover:underline"
        >
          <bdi>{String(Reflect.get(row, 'name'))}</bdi>
        </button>
      ),
    }),
  }))
  return { ...report, sections: [{ ...section, columns: linked }] }
}

interface BalanceTableProps<Figures> extends Pick<ReportTabProps, 'output'> {
  figures: Figures
  balanceOf: (figures: Figures) => ReturnType<typeof journalTrialBalance>
  nameOf: (name: string) => string
  period: DateRange
  asOf?: string
  /** Shows what was posted on an account. */
  onAccount?: (code: string) => void
  note?: ReactNode
}

function BalanceTable<Figures>(props: BalanceTableProps<Figures>) {
  const { figures, balanceOf, nameOf, period, asOf, onAccount, note, output } = props
  const { lang } = useLanguage()
  const report = useMemo(
    () => trialBalanceReport({ lang, settings: reportSettings(), ...period, ...balanceOf(figures), nameOf, asOf }),
    [lang, period, balanceOf, figures, nameOf, asOf],
  )
  const shown = useMemo(() => (onAccount ? withLinks(report, onAccount) : report), [report, onAccount])
  return <MainTable id="rep-tb-table" rowKey="code" report={shown} note={note} output={output} />
}
