/*
 * Two mounts of one shared report panel, for sales and for purchases. They differ only in the kind
 * that is asked for, the labels in the user's language, the file name and the prefix of the test
 * ids.
 */
import { useLanguage } from '../../foundation/text/language'
import { TradeReportPanel } from './TradeReportPanel'
import { tradeReportText } from './texts'

export function SalesReportMount() {
  const { lang } = useLanguage()
  return (
    <TradeReportPanel
      kind="sales"
      partyLabel={tradeReportText(lang, 'customer')}
      reportTitle={tradeReportText(lang, 'sales')}
      fileName="sales-report"
      testId="sales-report"
    />
  )
}

export function ProcurementReportMount() {
  const { lang } = useLanguage()
  return (
    <TradeReportPanel
      kind="purchases"
      partyLabel={tradeReportText(lang, 'supplier')}
      reportTitle={tradeReportText(lang, 'purchases')}
      fileName="procurement-report"
      testId="proc-report"
    />
  )
}
