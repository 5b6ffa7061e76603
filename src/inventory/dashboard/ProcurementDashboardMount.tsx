import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { procurementText } from '../procurementTexts'

export function ProcurementDashboardMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="dashboard" title={procurementText(lang, 'dashboard')} />
}
