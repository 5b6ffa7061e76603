/** The version of the legal documents, which new owners accept. Change it whenever a document changes. */
export const TERMS_VERSION = '2026-10-15'
