import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What stands around the legal documents. */
export const legalText = moduleTexts({
  toggle: ['English', 'العربية'],
  documents: ['المستندات القانونية', 'Legal documents'],
  version: ['الإصدار', 'Version'],
  draft: [
    'مسودة تشغيلية تخضع لمراجعة واعتماد مستشار قانوني قبل الإطلاق التجاري؛ والبيانات بين الأقواس [ ] تُستكمل ببيانات المنشأة الرسمية.',
    'Operational draft subject to review by a licensed legal adviser before commercial launch; bracketed [ ] fields are completed with the company’s official details.',
  ],
})
