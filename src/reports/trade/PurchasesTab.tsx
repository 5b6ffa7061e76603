import { useMemo } from 'react'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { ReportFigures } from '../ReportFigures'
import type { ReportTabProps } from '../reportTab'
import { useReport } from '../useReport'
import { type DocumentsProps, DocumentsView } from './DocumentsView'
import { purchaseFigures, purchasesReport, reportedBills } from './purchasesReport'
import { tradeReportText } from './texts'
import { useLedger } from './useLedger'

/** What suppliers billed in a period. */
export function PurchasesTab({ period, choices, output }: ReportTabProps) {
  const purchases = useReport('documents_report', period, 'purchases')
  const ledger = useLedger('purchases', period, choices.includeOther)
  return (
    <ReportFigures id="rep-purchases" report={purchases}>
      {answer => <Purchases {...answer} ledger={ledger} output={output} />}
    </ReportFigures>
  )
}

function Purchases({ figures, period, ledger, output }: DocumentsProps) {
  const { t, lang } = useLanguage()
  const { totals } = ledger
  const rows = useMemo(() => reportedBills(figures), [figures])
  const report = useMemo(
    () => purchasesReport({ lang, settings: reportSettings(), ...period, ...figures, rows, ledger: totals }),
    [lang, period, figures, rows, totals],
  )
  const { sentBack, afterReturns } = purchaseFigures(figures.sums)
  const sums = { returns: SAR(sentBack), net: SAR(afterReturns) }
  const note = sentBack ? fillTemplate(tradeReportText(lang, 'after_sent_back'), sums) : undefined
  return (
    <DocumentsView
      kind="purchases"
      figures={figures}
      rows={rows}
      report={report}
      note={note}
      ledger={ledger}
      output={output}
      empty={t('no_purchases_yet')}
    />
  )
}
