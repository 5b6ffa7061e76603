import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the lists of assets, contracts and documents say. */
export const recordText = moduleTexts({
  attachment: ['مرفق (PDF أو صورة أو Word)', 'Attachment (PDF, image or Word)'],
  file_refused: [
    'ملف غير مقبول (PDF أو Word أو صورة ضمن الحجم المسموح)',
    'File not accepted (PDF, Word or image within the size limit)',
  ],
  upload_failed: ['تعذّر رفع الملف', 'Upload failed'],
  not_opened: ['تعذّر فتح الملف', 'Could not open the file'],
  contracts_expiring: [
    '{n:عقد واحد انتهى أو ينتهي|عقدان انتهيا أو ينتهيان|# عقود انتهت أو تنتهي|# عقدًا انتهى أو ينتهي|# عقد انتهى أو ينتهي} خلال {days} يوماً',
    '{n:# contract|# contracts} expired or ending within {days} days',
  ],
  expired: ['منتهٍ', 'expired'],
  soon: ['قريباً', 'soon'],
})
