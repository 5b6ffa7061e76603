import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { salesHubText } from '../salesHubTexts'

export function CustomersMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="pipeline" title={salesHubText(lang, 'pipeline')} />
}
