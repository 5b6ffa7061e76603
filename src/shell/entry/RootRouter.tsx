import { Suspense } from 'react'
import { lazyScreen } from '../../foundation/kit/lazyScreen'
import { APP_DICTIONARY } from '../../foundation/text/dictionary'
import { LanguageProvider } from '../../foundation/text/LanguageProvider'
import { AppRoot } from '../root/AppRoot'
import { useLegalDoc } from './legalAddress'

const LegalPages = lazyScreen(() => import('../legal/LegalPages'), 'LegalPages')

/** The legal pages are open to everybody; every other address is the app. */
export function RootRouter() {
  if (useLegalDoc() !== null) {
    return (
      <Suspense>
        <LegalPages />
      </Suspense>
    )
  }
  return (
    <LanguageProvider dictionary={APP_DICTIONARY}>
      <AppRoot />
    </LanguageProvider>
  )
}
