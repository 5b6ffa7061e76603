/*
 * Holds the calendar's wording as Arabic and English pairs, looked up by key; modes and item kinds
 * serve as keys directly.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const calendarText = moduleTexts({
  title: ['تقويم التسويق', 'Marketing calendar'],
  month: ['شهر', 'Month'],
  week: ['أسبوع', 'Week'],
  list: ['قائمة', 'List'],
  campaign: ['حملة', 'Campaign'],
  content: ['محتوى', 'Content'],
  task: ['مهمة', 'Task'],
  prev: ['السابق', 'Previous'],
  next: ['التالي', 'Next'],
  today: ['اليوم', 'Today'],
  none: ['لا شيء قادم في التقويم.', 'Nothing upcoming on the calendar.'],
})
