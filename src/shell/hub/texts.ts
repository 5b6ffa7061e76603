import { moduleTexts } from '../../foundation/text/moduleTexts'

export const hubText = moduleTexts({
  title: ['الملخص التنفيذي', 'Executive summary'],
  none: ['تعذّر حساب هذه الأرقام.', 'These figures couldn’t be worked out.'],
  missing: ['تعذّر حساب {figures}.', 'Couldn’t be worked out: {figures}.'],
})
