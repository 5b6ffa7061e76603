const LEGAL_DOC_KEYS = ['terms', 'privacy', 'dpa', 'refund', 'sla', 'about'] as const

export type LegalDocKey = (typeof LEGAL_DOC_KEYS)[number]

/** The legal document that an address names ("#/legal/terms"); null when the address belongs to the app. */
export function legalDocOf(hash: string): LegalDocKey | null {
  const named = /^#\/legal\/([a-z]+)/.exec(hash)?.[1]
  return LEGAL_DOC_KEYS.find(key => key === named) ?? null
}
