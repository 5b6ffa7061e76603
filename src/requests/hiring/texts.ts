import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

const hiringText = moduleTexts({
  vacancy_not_open: ['لم تعد الوظيفة متاحة', 'This position is no longer open'],
})
addRefusals(hiringText, 'vacancy_not_open')
