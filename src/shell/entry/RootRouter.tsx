import { AuthCard } from '../../foundation/auth/AuthCard'
import { hasBackend } from '../../foundation/backend/client'
import { lazyScreen } from '../../foundation/kit/lazyScreen'
import { FRAME_DICTIONARY } from '../../foundation/text/frameDictionary'
import { LanguageProvider } from '../../foundation/text/LanguageProvider'
import { useLanguage } from '../../foundation/text/language'
import { AppRoot } from '../root/AppRoot'
import { useLegalDoc } from './legalAddress'

const LegalPages = lazyScreen(() => import('../legal/LegalPages'), 'LegalPages', null)

/** For whoever publishes the pages. */
function NoBackend() {
  const { t } = useLanguage()
  return (
    <AuthCard>
      <p role="alert" className="text-slate-800 leading-7">
        {t('env_missing')}
      </p>
    </AuthCard>
  )
}

/** The legal pages are open to everybody; every other address is the app. */
export function RootRouter() {
  if (useLegalDoc() !== null) {
    return <LegalPages />
  }
  return <LanguageProvider dictionary={FRAME_DICTIONARY}>{hasBackend ? <AppRoot /> : <NoBackend />}</LanguageProvider>
}
