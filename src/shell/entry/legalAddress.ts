import { LEGAL_DOC_KEYS, type LegalDocKey } from '../../foundation/reference/legalTitles'

/** The legal document that an address names ("#/legal/terms"); null when the address belongs to the app. */
export function legalDocOf(hash: string): LegalDocKey | null {
  const named = /^#\/legal\/([a-z]+)/.exec(hash)?.[1]
  return LEGAL_DOC_KEYS.find(key => key === named) ?? null
}
