import { moduleTexts } from '../text/moduleTexts'

/** What a user reads when a table can't be read or written. */
export const tableText = moduleTexts({
  insert: ['لم يُحفظ السجل في', 'The record was not saved in'],
  update: ['لم يُحدّث السجل في', 'The record was not updated in'],
  delete: ['لم يُحذف السجل من', 'The record was not deleted from'],
  load: ['تعذّر تحميل بيانات جدول', 'Could not load the data of'],
  not_ready: ['قاعدة البيانات أو عزل الشركة غير جاهز.', 'The database or the separation of companies is not ready.'],
  capped: [
    'جدول "{table}" يتجاوز {max} صفاً؛ عُرض جزء منه فقط.',
    'The table "{table}" has more than {max} rows; only part of it is shown.',
  ],
  // By the codes with which the server refuses.
  branch_not_in_tenant: ['الفرع المختار غير صالح.', 'The chosen branch is not valid.'],
  inventory_code_taken: ['هذا الرمز مستخدم بالفعل — اختر رمزاً آخر', 'This code is already in use — choose another'],
  inventory_barcode_taken: ['هذا الباركود مستخدم لصنف آخر', 'Barcode already used'],
})
