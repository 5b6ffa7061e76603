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

/** Sunday first. */
export const CALENDAR_WEEKDAYS = {
  ar: ['أحد', 'اثنين', 'ثلاثاء', 'أربعاء', 'خميس', 'جمعة', 'سبت'],
  en: ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'],
}

const monthNames = (lang: string) =>
  Array.from({ length: 12 }, (_, at) =>
    new Date(Date.UTC(2026, at, 1)).toLocaleDateString(lang, { month: 'long', timeZone: 'UTC' }),
  )

export const CALENDAR_MONTHS = { ar: monthNames('ar-EG'), en: monthNames('en') }
