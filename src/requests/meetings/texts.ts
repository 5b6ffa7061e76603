/*
 * Holds the notice of a cancelled meeting in Arabic and English, with {title} left to fill.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const meetingText = moduleTexts({
  cancelled: ['أُلغي الاجتماع {title}', 'Meeting cancelled: {title}'],
})
