import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { procurementText } from '../procurementTexts'

export function ReceiptInspectionMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="receipts" title={procurementText(lang, 'receipts')} />
}
