import { ABOUT_DOCUMENT, type LegalDocument } from '../../foundation/reference/legalDocuments'
import { LEGAL_TITLES, type LegalDocKey } from '../../foundation/reference/legalTitles'

export const legalDocs: Record<LegalDocKey, LegalDocument> = {
  terms: { title: LEGAL_TITLES.terms, sections: [] },
  privacy: { title: LEGAL_TITLES.privacy, sections: [] },
  dpa: { title: LEGAL_TITLES.dpa, sections: [] },
  refund: { title: LEGAL_TITLES.refund, sections: [] },
  sla: { title: LEGAL_TITLES.sla, sections: [] },
  about: ABOUT_DOCUMENT,
}
