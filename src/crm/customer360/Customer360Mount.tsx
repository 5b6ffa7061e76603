import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { salesHubText } from '../salesHubTexts'

export function Customer360Mount() {
  const { lang } = useLanguage()
  return <ComingScreen id="c360" title={salesHubText(lang, 'c360')} />
}
