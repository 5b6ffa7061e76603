import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { procurementText } from '../procurementTexts'

export function PurchaseReturnsMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="preturns" title={procurementText(lang, 'preturns')} />
}
