/*
 * Chooses what the page shows from its address. The legal check comes first, so those pages open
 * even without a backend and outside the app's LanguageProvider.
 */
import { NoBackend } from '../../foundation/auth/NoBackend'
import { hasBackend } from '../../foundation/backend/client'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { FRAME_DICTIONARY } from '../../foundation/text/frameDictionary'
import { LanguageProvider } from '../../foundation/text/LanguageProvider'
import { AppRoot } from '../root/AppRoot'
import { useLegalDoc } from './legalAddress'

/**
 * Loaded on demand, so the app itself doesn't fetch the legal texts at its start.
 */
const LegalPages = lazyScreen(() => import('../legal/LegalPages'), 'LegalPages', null)

/** The legal pages are open to everybody; every other address is the app. */
export function RootRouter() {
  if (useLegalDoc() !== null) {
    return <LegalPages />
  }
  return <LanguageProvider dictionary={FRAME_DICTIONARY}>{hasBackend ? <AppRoot /> : <NoBackend />}</LanguageProvider>
}
