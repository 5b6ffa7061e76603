/*
 * Gives the legal texts their common shape: sections with a heading and one paragraph, each in
 * both languages.
 */
import type { Bilingual } from '../../foundation/text/language'

/**
 * Required makes a missing translation a compile error.
 */
type Text = Required<Bilingual>

export interface LegalSection {
  h: Text
  p: Text
}

export interface LegalDocument {
  title: Text
  sections: LegalSection[]
}

/**
 * All four arguments are strings, so the compiler doesn't notice a wrong order: headings first,
 * Arabic before English.
 */
export const legalSection = (headingAr: string, headingEn: string, ar: string, en: string): LegalSection => ({
  h: { ar: headingAr, en: headingEn },
  p: { ar, en },
})
