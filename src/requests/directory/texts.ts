import { moduleTexts } from '../../foundation/text/moduleTexts'

export const directoryText = moduleTexts({
  people: ['{n:موظف واحد|موظفان|# موظفين|# موظفًا|# موظف}', '{n:# person|# people}'],
  ext: ['تحويلة', 'ext.'],
  progress: ['حُفظ {done} من {total}', '{done} of {total} saved'],
  unsent: ['توقّف الاستيراد: {why}', 'The import stopped: {why}'],
  yes: ['نعم', 'Yes'],
  no: ['لا', 'No'],
})
