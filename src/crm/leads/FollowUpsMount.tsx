import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { salesHubText } from '../salesHubTexts'

export function FollowUpsMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="followups" title={salesHubText(lang, 'followups')} />
}
