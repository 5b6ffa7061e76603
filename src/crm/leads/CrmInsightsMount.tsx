import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { salesHubText } from '../salesHubTexts'

export function CrmInsightsMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="crminsights" title={salesHubText(lang, 'crminsights')} />
}
