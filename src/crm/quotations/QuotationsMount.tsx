import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { salesHubText } from '../salesHubTexts'

export function QuotationsMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="quotes" title={salesHubText(lang, 'quotes')} />
}
