import { moduleTexts } from '../text/moduleTexts'

/** What a user reads when a table can't be read or written. */
export const tableText = moduleTexts({
  insert: ['لم يُحفظ السجل في', 'The record was not saved in'],
  update: ['لم يُحدّث السجل في', 'The record was not updated in'],
  delete: ['لم يُحذف السجل من', 'The record was not deleted from'],
  not_saved: ['لم يُحفظ السجل.', 'The record was not saved.'],
  not_deleted: ['لم يُحذف السجل.', 'The record was not deleted.'],
  load: ['تعذّر تحميل بيانات جدول', 'Could not load the data of'],
  not_ready: ['قاعدة البيانات أو عزل الشركة غير جاهز.', 'The database or the separation of companies is not ready.'],
  gone: ['حذفه شخص آخر في هذه الأثناء.', 'Somebody else has deleted it meanwhile.'],
  moved: [
    'غيّره شخص آخر في هذه الأثناء، فلم يعد هذا ممكناً.',
    'Somebody else has changed it meanwhile, so this is no longer possible.',
  ],
  capped: [
    'جدول "{table}" يتجاوز {max} صفاً؛ عُرض جزء منه فقط.',
    'The table "{table}" has more than {max} rows; only part of it is shown.',
  ],
})
