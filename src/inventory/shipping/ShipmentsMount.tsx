import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { procurementText } from '../procurementTexts'

export function ShipmentsMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="shipments" title={procurementText(lang, 'shipments')} />
}
