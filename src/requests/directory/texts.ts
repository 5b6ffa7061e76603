/*
 * Holds the texts of the directory in Arabic and English, and passes two of them on as refusals
 * when the module loads.
 */
import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Each pair has Arabic first, then English. A placeholder such as {name} has to be spelled alike
 * in both and match what the caller fills in. Counted texts list the forms of the word, with #
 * where the number goes.
 */
export const directoryText = moduleTexts({
  people: ['{n:موظف واحد|موظفان|# موظفين|# موظفًا|# موظف}', '{n:# person|# people}'],
  ext: ['تحويلة', 'ext.'],
  progress: ['حُفظ {done} من {total}', '{done} of {total} saved'],
  unsent: ['توقّف الاستيراد: {why}', 'The import stopped: {why}'],
  registered: ['في السجل: {name}', 'In the register: {name}'],
  other_names: [
    'أسماء في الملف تختلف عن اسم صاحب الرقم في السجل: {n}. راجعها قبل التأكيد؛ فقد يكون عمود رُتّب وحده.',
    'Rows whose name isn’t that of the employee with their ID: {n}. Compare them before you confirm: a column may have been sorted alone.',
  ],
  refused: ['هذه الصفوف لم تُحفظ:', 'These rows were not saved:'],
  there_already: [
    'يوجد موظف بهذا الاسم؛ أضف رقم الموظف لكليهما',
    'There is an employee of this name. Give both an Employee ID',
  ],
  entry_gone: ['حُذف هذا الموظف، أو هو خارج صلاحيتك', 'This employee was deleted, or is outside your rights'],
  yes: ['نعم', 'Yes'],
  no: ['لا', 'No'],
})

addRefusals(directoryText, 'there_already', 'entry_gone')
