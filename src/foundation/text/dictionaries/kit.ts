import type { Texts } from '../lookup'

/** What the kit's own pieces say, on every page. */
export const KIT_TEXTS = {
  ss_close: ['إغلاق', 'Close'],
  ss_more: ['المزيد', 'More'],
  ss_show_more: ['عرض المزيد', 'Show more'],
  ss_show_less: ['عرض أقل', 'Show less'],
  ss_err_load: ['تعذّر تحميل البيانات أو حفظها.', 'The data could not be loaded or saved.'],
  ss_retry: ['إعادة المحاولة', 'Try again'],
  ss_view: ['عرض', 'View'],
  ss_print: ['طباعة', 'Print'],
  ss_download: ['تنزيل', 'Download'],
  ss_loading: ['جارٍ التحميل…', 'Loading…'],
  ss_zoom_in: ['تكبير', 'Zoom in'],
  ss_zoom_out: ['تصغير', 'Zoom out'],
  about_screen: ['عن هذه الشاشة', 'About this screen'],
  no_data: ['لا توجد بيانات', 'No data'],
  no_connection: [
    'لا يوجد اتصال بالإنترنت. تحقق من الشبكة ثم أعد المحاولة',
    'No connection. Check the network and try again',
  ],
  no_answer: ['الخدمة لا تستجيب الآن. أعد المحاولة بعد قليل', 'The service isn’t answering. Try again in a moment'],
} satisfies Texts
