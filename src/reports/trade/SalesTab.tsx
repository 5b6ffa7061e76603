import { useMemo } from 'react'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { ReportFigures } from '../ReportFigures'
import type { ReportTabProps } from '../reportTab'
import { useReport } from '../useReport'
import { type DocumentsProps, DocumentsView } from './DocumentsView'
import { reportedInvoices, salesFigures, salesReport } from './salesReport'
import { tradeReportText } from './texts'
import { useLedger } from './useLedger'

/** What was invoiced in a period. */
export function SalesTab({ period, choices, output }: ReportTabProps) {
  const sales = useReport('documents_report', period, 'sales')
  const ledger = useLedger('sales', period, choices.includeOther)
  return (
    <ReportFigures id="rep-sales" report={sales}>
      {answer => <Sales {...answer} ledger={ledger} output={output} />}
    </ReportFigures>
  )
}

function Sales({ figures, period, ledger, output }: DocumentsProps) {
  const { t, lang } = useLanguage()
  const { totals } = ledger
  const rows = useMemo(() => reportedInvoices(figures), [figures])
  const report = useMemo(
    () => salesReport({ lang, settings: reportSettings(), ...period, ...figures, rows, ledger: totals }),
    [lang, period, figures, rows, totals],
  )
  const { returns, debits, afterReturns } = salesFigures(figures.sums)
  const notes = { returns: SAR(returns), debits: SAR(debits), net: SAR(afterReturns) }
  const note = returns || debits ? fillTemplate(tradeReportText(lang, 'what_counts'), notes) : undefined
  return (
    <DocumentsView
      kind="sales"
      figures={figures}
      rows={rows}
      report={report}
      note={note}
      ledger={ledger}
      output={output}
      empty={t('no_matching_invoices')}
    />
  )
}
