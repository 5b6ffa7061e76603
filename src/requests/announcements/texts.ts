import { moduleTexts } from '../../foundation/text/moduleTexts'

/** Of announcements that aren't on the wall. */
export const announcementText = moduleTexts({
  off_wall: ['ليست على اللوحة الآن', 'Not on the wall now'],
  none: ['كل الإعلانات على اللوحة.', 'All announcements are on the wall.'],
  stopped: ['موقوف النشر', 'Unpublished'],
  coming: ['لم يبدأ بعد', 'Not yet in force'],
  over: ['انتهى', 'Ended'],
  ends_first: ['تاريخ النهاية قبل البداية', 'End is before start'],
})
