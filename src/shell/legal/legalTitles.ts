/** The legal documents in the order in which pages list them. Their texts are long and stand elsewhere. */
export const LEGAL_TITLES = {
  terms: { ar: 'الشروط والأحكام', en: 'Terms of Service' },
  privacy: { ar: 'سياسة الخصوصية', en: 'Privacy Policy' },
  dpa: { ar: 'اتفاقية معالجة البيانات', en: 'Data Processing Agreement' },
  refund: { ar: 'سياسة الإلغاء والاسترداد', en: 'Cancellation and Refund Policy' },
  sla: { ar: 'اتفاقية مستوى الخدمة', en: 'Service Level Agreement' },
  about: { ar: 'عن الشركة', en: 'About the company' },
}

export type LegalDocKey = keyof typeof LEGAL_TITLES

export const LEGAL_DOC_KEYS = Object.keys(LEGAL_TITLES) as LegalDocKey[]
