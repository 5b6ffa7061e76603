import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What every form of a document with lines says. */
export const lineText = moduleTexts({
  serial_numbers: ['الأرقام التسلسلية', 'serial numbers'],
  no_line: ['أضف بنداً واحداً على الأقل بكمية أكبر من صفر', 'Add at least one line with a quantity above zero'],
})
