import { createRoot } from 'react-dom/client'
import { KIT_TEXTS } from '../../foundation/text/dictionaries/kit'
import { LanguageProvider } from '../../foundation/text/LanguageProvider'
import { installLatinDigits } from '../../foundation/text/latinDigits'
import '../../foundation/kit/theme.css'
import { keepTill } from './keepTill'
import { OfflineTill } from './OfflineTill'

installLatinDigits()
keepTill()
createRoot(document.getElementById('root')!).render(
  // The kit's own texts; those of the whole app would make the page wait.
  <LanguageProvider dictionary={KIT_TEXTS} title="NAVO POS">
    <OfflineTill />
  </LanguageProvider>,
)
