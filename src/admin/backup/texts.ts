import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What only the backup says: Arabic, English. */
export const backupText = moduleTexts({
  reading: ['جارٍ قراءة السجلات: {done} من {total}', 'Reading the records: {done} of {total}'],
  writing: ['جارٍ كتابة الملف: {done} من {total}', 'Writing the file: {done} of {total}'],
  work_on: [
    'يمكنك متابعة العمل، وسيُنزَّل الملف عند اكتماله. أبقِ هذه الصفحة مفتوحة.',
    'You can work on; the file downloads when it is ready. Keep this page open.',
  ],
  ready: ['النسخة الاحتياطية جاهزة. السجلات: {total}', 'The backup is ready. Records: {total}'],
  incomplete: [
    'النسخة الاحتياطية جاهزة، لكن أوراقاً منها غير مكتملة ({sheets})؛ الورقة الأولى تبيّن أيّها',
    'The backup is ready, but some of its sheets are incomplete ({sheets}); the first sheet says which',
  ],
})
