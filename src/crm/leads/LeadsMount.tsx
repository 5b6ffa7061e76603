import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { salesHubText } from '../salesHubTexts'

export function LeadsMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="leads" title={salesHubText(lang, 'leads')} />
}
