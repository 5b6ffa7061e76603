import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { procurementText } from '../procurementTexts'

export function TransfersMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="transfers" title={procurementText(lang, 'transfers')} />
}
