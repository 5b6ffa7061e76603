import { useMemo } from 'react'
import { reportSettings } from '../../foundation/reports/reportSettings'
import { useLanguage } from '../../foundation/text/language'
import { ReportFigures } from '../ReportFigures'
import type { ReportTabProps } from '../reportTab'
import { useReport } from '../useReport'
import { type DocumentsProps, DocumentsView } from './DocumentsView'
import { purchasesReport, reportedBills } from './purchasesReport'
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
  return <DocumentsView kind="purchases" {...{ figures, rows, report, ledger, output }} empty={t('no_purchases_yet')} />
}
