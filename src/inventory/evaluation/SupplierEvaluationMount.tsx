import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { procurementText } from '../procurementTexts'

export function SupplierEvaluationMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="suppliers" title={procurementText(lang, 'suppliers')} />
}
