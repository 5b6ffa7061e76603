import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What only the scorecards of suppliers say. */
export const evaluationText = moduleTexts({
  more: ['و{n} غيرهم؛ ابحث بالاسم', 'and {n} more: search by name'],
  not_found: ['لا مورد بهذا الاسم', 'No supplier by this name'],
})
