/*
 * Joins titles and sections into one record by document key. The Record type makes a key without a
 * document a compile error, so a new entry in LEGAL_TITLES needs its text here as well.
 */
import { ABOUT } from './about'
import { DATA_PROCESSING } from './dataProcessing'
import type { LegalDocument, LegalSection } from './legalSection'
import { LEGAL_TITLES, type LegalDocKey } from './legalTitles'
import { PRIVACY } from './privacy'
import { REFUND } from './refund'
import { SERVICE_LEVEL } from './serviceLevel'
import { TERMS } from './terms'

/**
 * Numbers by position, from 1, in both languages: the first section of REFUND becomes '1.
 * Cancelling'. It builds new headings and leaves the source lists as they were.
 */
const numbered = (sections: LegalSection[]): LegalSection[] =>
  sections.map(({ h, p }, index) => ({ h: { ar: `${index + 1}. ${h.ar}`, en: `${index + 1}. ${h.en}` }, p }))

/** Whoever changes a text gives the documents a new version: see termsVersion.ts. */
export const legalDocs: Record<LegalDocKey, LegalDocument> = {
  terms: { title: LEGAL_TITLES.terms, sections: numbered(TERMS) },
  privacy: { title: LEGAL_TITLES.privacy, sections: numbered(PRIVACY) },
  dpa: { title: LEGAL_TITLES.dpa, sections: numbered(DATA_PROCESSING) },
  refund: { title: LEGAL_TITLES.refund, sections: numbered(REFUND) },
  sla: { title: LEGAL_TITLES.sla, sections: numbered(SERVICE_LEVEL) },
  about: { title: LEGAL_TITLES.about, sections: ABOUT },
}
