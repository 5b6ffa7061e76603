import { moduleTexts } from '../../foundation/text/moduleTexts'

export const hubText = moduleTexts({
  title: ['الملخص التنفيذي', 'Executive summary'],
  missing: ['تعذّر حساب {figures}.', 'Couldn’t be worked out: {figures}.'],
})
