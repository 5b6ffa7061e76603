/*
 * Starts the kit page: takes language and part from the address, then renders the page and the
 * toast host inside the language provider.
 */
import { createRoot } from 'react-dom/client'
import '../foundation/kit/theme.css'
import { ToastHost } from '../foundation/kit/notices/ToastHost'
import { APP_DICTIONARY } from '../foundation/text/dictionary'
import { LanguageProvider } from '../foundation/text/LanguageProvider'
import { storeLang } from '../foundation/text/language'
import { installLatinDigits } from '../foundation/text/latinDigits'
import { KitPage } from './KitPage'

// kit.html?lang=en&part=dialogs shows one part of the kit in one language.
const query = new URLSearchParams(window.location.search)
// Any value but `en` stores Arabic, so `lang=fr` does too. Without the parameter, nothing is
// stored here.
if (query.has('lang')) storeLang(query.get('lang') === 'en' ? 'en' : 'ar')

installLatinDigits()
createRoot(document.getElementById('root')!).render(
  <LanguageProvider dictionary={APP_DICTIONARY} title="Screen kit">
    <KitPage part={query.get('part')} />
    <ToastHost />
  </LanguageProvider>,
)
