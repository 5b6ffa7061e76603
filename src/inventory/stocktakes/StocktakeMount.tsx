import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { procurementText } from '../procurementTexts'

export function StocktakeMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="stocktake" title={procurementText(lang, 'stocktake')} />
}
