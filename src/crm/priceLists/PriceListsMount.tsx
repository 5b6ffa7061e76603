import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { salesHubText } from '../salesHubTexts'

export function PriceListsMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="prices" title={salesHubText(lang, 'prices')} />
}
