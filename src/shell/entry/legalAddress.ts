import { useSyncExternalStore } from 'react'
import { LEGAL_DOC_KEYS, type LegalDocKey } from '../legal/legalTitles'

/** The legal document that an address names ("#/legal/terms"); null when the address belongs to the app. */
export function legalDocOf(hash: string): LegalDocKey | null {
  const named = /^#\/legal\/([a-z]+)/.exec(hash)?.[1]
  return LEGAL_DOC_KEYS.find(key => key === named) ?? null
}

function onHashChange(listener: () => void): () => void {
  window.addEventListener('hashchange', listener)
  return () => window.removeEventListener('hashchange', listener)
}

/** The legal document that the page's address names now. */
export const useLegalDoc = (): LegalDocKey | null =>
  useSyncExternalStore(onHashChange, () => legalDocOf(window.location.hash))
