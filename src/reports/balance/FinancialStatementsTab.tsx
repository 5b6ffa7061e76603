import { useImperativeHandle } from 'react'
import { useChartOfAccountsSource } from '../../accounting/chartOfAccounts/useChartOfAccountsSource'
import { LedgerHealthBanner } from '../../accounting/ledgerTools/LedgerHealthBanner'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import { useLanguage } from '../../foundation/text/language'
import { AmountLine, AmountLines, SUM_LOOK } from '../AmountLine'
import { ReportFigures } from '../ReportFigures'
import type { ReportTabProps } from '../reportTab'
import { useReport } from '../useReport'
import { BalanceSource } from './BalanceSource'
import {
  type FinancialStatements,
  financialStatements,
  financialStatementsReport,
  journalStatements,
  type StatementLine,
} from './financialStatements'
import { balanceText } from './texts'
import { computeTrialBalance } from './trialBalance'

type TabParts = Pick<ReportTabProps, 'period' | 'output'>

/** What a period earned and what there is at its end. */
export const FinancialStatementsTab = ({ period, choices, choose, output }: ReportTabProps) => (
  <BalanceSource
    id="rep-fs"
    choices={choices}
    choose={choose}
    journal={<JournalStatements period={period} output={output} />}
    derived={<DerivedStatements period={period} output={output} />}
  />
)

function JournalStatements({ period, output }: TabParts) {
  const { lang } = useLanguage()
  const accounts = useReport('journal_statements', period)
  return (
    <>
      <LedgerHealthBanner to={period.to} />
      <ReportFigures id="rep-fs" report={accounts}>
        {answer => (
          <Statements
            statements={journalStatements(answer.figures)}
            note={balanceText(lang, 'statements_from_journal')}
            period={answer.period}
            output={output}
          />
        )}
      </ReportFigures>
    </>
  )
}

function DerivedStatements({ period, output }: TabParts) {
  const { lang } = useLanguage()
  const sums = useReport('derived_balance', period)
  return (
    <ReportFigures id="rep-fs" report={sums}>
      {answer => (
        <Statements
          statements={financialStatements(computeTrialBalance(answer.figures))}
          note={balanceText(lang, 'what_counts')}
          period={answer.period}
          output={output}
        />
      )}
    </ReportFigures>
  )
}

interface StatementsProps extends TabParts {
  statements: FinancialStatements
  note: string
}

function Statements({ statements, note, period, output }: StatementsProps) {
  const { t, lang, tryText } = useLanguage()
  const { nameOf } = useChartOfAccountsSource()
  const label = (key: string) =>
    /^\d+$/.test(key)
      ? nameOf(key)
      : key === 'open_profit' || key === 'vat_refund'
        ? balanceText(lang, key)
        : tryText(key)
  useImperativeHandle(
    output,
    () => () => financialStatementsReport({ lang, settings: reportSettings(), ...period, statements, label, note }),
  )
  const { income, assets, liabilities } = statements
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
        <DashCard title={t('income_statement')} testId="rep-fs-income">
          <Lines lines={income} label={label} />
        </DashCard>
        <DashCard title={t('balance_sheet')} testId="rep-fs-balance">
          <h3 className="font-medium text-slate-600 text-sm">{t('assets')}</h3>
          <Lines lines={assets} label={label} />
          <h3 className="mt-4 font-medium text-slate-600 text-sm">
            {t('liabilities')} / {t('equity')}
          </h3>
          <Lines lines={liabilities} label={label} />
        </DashCard>
      </div>
      <p className="text-slate-600 text-xs leading-5">{note}</p>
    </div>
  )
}

/** The last line is what the others come to. */
const Lines = ({ lines, label }: { lines: StatementLine[]; label: (key: string) => string }) => (
  <AmountLines>
    {lines.map(({ key, amount, strong }, at) => (
      <AmountLine
        key={key}
        label={label(key)}
        amount={amount}
        look={`${strong ? SUM_LOOK : ''} ${at === lines.length - 1 ? 'text-base text-brand!' : ''} ${amount < 0 ? '[&>dd]:text-rose-700' : ''}`}
      />
    ))}
  </AmountLines>
)
