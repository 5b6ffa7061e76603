import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const hiringText = moduleTexts({
  vacancy_not_open: ['لم تعد الوظيفة متاحة', 'This position is no longer open'],
  referred_by: ['رشّحه', 'Referred by'],
})
addRefusals(hiringText, 'vacancy_not_open')
