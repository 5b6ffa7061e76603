import { useMemo } from 'react'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { ReportFigures } from '../ReportFigures'
import type { ReportTabProps } from '../reportTab'
import { type DocumentsProps, DocumentsView } from './DocumentsView'
import { reportedInvoices, salesFigures, salesReport } from './salesReport'
import { tradeReportText } from './texts'
import { useDocuments } from './useDocuments'
import { useLedger } from './useLedger'

/** What was invoiced in a period. */
export function SalesTab({ period, ...props }: ReportTabProps) {
  const sales = useDocuments('sales', period)
  return (
    <ReportFigures id="rep-sales" report={sales}>
      {answer => <Sales {...props} {...answer} partial={sales.partial} />}
    </ReportFigures>
  )
}

function Sales(props: DocumentsProps) {
  const { figures, period, choices } = props
  const { t, lang } = useLanguage()
  const ledger = useLedger('sales', period, choices.includeOther)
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
      {...props}
      kind="sales"
      rows={rows}
      report={report}
      note={note}
      ledger={ledger}
      empty={t('no_matching_invoices')}
    />
  )
}
