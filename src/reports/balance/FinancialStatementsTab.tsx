import { useImperativeHandle } from 'react'
import { DashCard } from '../../foundation/kit/dashboard/DashCard'
import { reportSettings } from '../../foundation/reports/reportSettings'
import { useLanguage } from '../../foundation/text/language'
import { AmountLine, AmountLines, SUM_LOOK } from '../AmountLine'
import { ReportFigures } from '../ReportFigures'
import type { ReportTabProps } from '../reportTab'
import { type ReportAnswer, useReport } from '../useReport'
import { financialStatements, financialStatementsReport, type StatementLine } from './financialStatements'
import type { DerivedSums } from './jsonColumns'
import { balanceText } from './texts'
import { computeTrialBalance } from './trialBalance'

/** What a period earned and what there is at its end, by the documents. */
export function FinancialStatementsTab({ period, output }: ReportTabProps) {
  const sums = useReport('derived_balance', period)
  return (
    <ReportFigures id="rep-fs" report={sums}>
      {answer => <Statements {...answer} output={output} />}
    </ReportFigures>
  )
}

function Statements({ figures, period, output }: ReportAnswer<DerivedSums> & Pick<ReportTabProps, 'output'>) {
  const { t, lang } = useLanguage()
  const tb = computeTrialBalance(figures)
  useImperativeHandle(
    output,
    () => () => financialStatementsReport({ lang, settings: reportSettings(), ...period, tb, label: t }),
  )
  const { income, assets, liabilities } = financialStatements(tb)
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
        <DashCard title={t('income_statement')} testId="rep-fs-income">
          <Lines lines={income} />
        </DashCard>
        <DashCard title={t('balance_sheet')} testId="rep-fs-balance">
          <h3 className="font-medium text-slate-600 text-sm">{t('assets')}</h3>
          <Lines lines={assets} />
          <h3 className="mt-4 font-medium text-slate-600 text-sm">
            {t('liabilities')} / {t('equity')}
          </h3>
          <Lines lines={liabilities} />
        </DashCard>
      </div>
      <p className="text-slate-600 text-xs leading-5">{balanceText(lang, 'what_counts')}</p>
    </div>
  )
}

/** The last line is what the others come to. */
function Lines({ lines }: { lines: StatementLine[] }) {
  const { t } = useLanguage()
  return (
    <AmountLines>
      {lines.map(({ key, amount, strong }, at) => (
        <AmountLine
          key={key}
          label={t(key)}
          amount={amount}
          look={`${strong ? SUM_LOOK : ''} ${at === lines.length - 1 ? 'text-base text-brand!' : ''} ${amount < 0 ? '[&>dd]:text-rose-700' : ''}`}
        />
      ))}
    </AmountLines>
  )
}
