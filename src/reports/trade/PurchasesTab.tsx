import { useMemo } from 'react'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { ReportFigures } from '../ReportFigures'
import type { ReportTabProps } from '../reportTab'
import { type DocumentsProps, DocumentsView } from './DocumentsView'
import { purchaseFigures, purchasesReport, reportedBills } from './purchasesReport'
import { tradeReportText } from './texts'
import { useDocuments } from './useDocuments'
import { useLedger } from './useLedger'

/** What suppliers billed in a period. */
export function PurchasesTab({ period, ...props }: ReportTabProps) {
  const purchases = useDocuments('purchases', period)
  return (
    <ReportFigures id="rep-purchases" report={purchases}>
      {answer => <Purchases {...props} {...answer} partial={purchases.partial} />}
    </ReportFigures>
  )
}

function Purchases(props: DocumentsProps) {
  const { figures, period, choices } = props
  const { t, lang } = useLanguage()
  const ledger = useLedger('purchases', period, choices.includeOther)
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
      {...props}
      kind="purchases"
      rows={rows}
      report={report}
      note={note}
      ledger={ledger}
      empty={t('no_purchases_yet')}
    />
  )
}
