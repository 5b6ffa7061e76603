import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { salesHubText } from '../salesHubTexts'

export function InvoiceNotesMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="notes" title={salesHubText(lang, 'notes')} />
}
