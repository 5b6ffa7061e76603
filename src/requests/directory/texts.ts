import { moduleTexts } from '../../foundation/text/moduleTexts'

export const directoryText = moduleTexts({
  ext: ['تحويلة', 'ext.'],
  progress: ['حُفظ {done} من {total}', '{done} of {total} saved'],
  unsent: ['توقّف الاستيراد: {why}', 'The import stopped: {why}'],
  yes: ['نعم', 'Yes'],
  no: ['لا', 'No'],
})
