import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const fixedAssetText = moduleTexts({
  k_count: ['أصول نشطة', 'Active assets'],
  k_cost: ['تكلفة الاقتناء', 'Acquisition cost'],
  k_nbv: ['صافي القيمة الدفترية', 'Net book value'],
  k_run: ['قسط الشهر', 'This month’s charge'],
  disp: ['مستبعد: {n}', 'Disposed: {n}'],
  accum: ['مجمع الإهلاك: {v}', 'Accumulated: {v}'],
  pend: ['غير مرحّل: {n}', 'Not posted: {n}'],
  byCat: ['صافي القيمة حسب الفئة', 'Net book value by category'],
  alerts: ['التنبيهات', 'Alerts'],
  full: ['أصول مهلكة بالكامل', 'Fully depreciated assets'],
  near: ['تقترب من نهاية العمر (6 أشهر)', 'Nearing end of life (6 months)'],
  none: ['لا توجد بيانات', 'No data'],
  other: ['أخرى', 'Other'],
  name: ['الأصل', 'Asset'],
  cat: ['الفئة', 'Category'],
  nbv: ['القيمة الدفترية', 'Book value'],
  accumulated: ['مجمع الإهلاك', 'Accumulated'],
  a_run: ['أصول لم يُرحَّل إهلاك هذا الشهر لها', 'Assets without this month’s depreciation posted'],
  a_full: ['أصول مهلكة بالكامل ما زالت نشطة', 'Fully depreciated assets still active'],
  a_near: ['أصول تقترب من نهاية عمرها', 'Assets nearing end of life'],
  register: ['سجل الأصول الثابتة', 'Fixed assets register'],
  by_itself: [
    'ما ينتهي من الأشهر بعد إدخال الأصل يُرحَّل تلقائياً في الليلة التالية.',
    'Months that end after an asset was entered are posted by themselves the night after.',
  ],
  whole_months: ['عدد صحيح من الأشهر، شهر واحد على الأقل', 'A whole number of months, at least 1'],
  owed_to: ['يُضاف ثمنه إلى حساب هذا المورد', 'Its price is owed to this supplier'],
  dispose_note: [
    'يتوقف إهلاك الأصل من هذا الشهر، ولا يمكن إرجاعه إلى السجل.',
    'Its depreciation ends with last month. This can’t be undone.',
  ],
  delete_note: [
    'لما أُدخل خطأً: يُلغى كل ما رُحّل عن هذا الأصل. أما ما بيع أو تلف فيُستبعد.',
    'For what was entered by mistake: everything posted for this asset is taken back. What was sold or broke is disposed of.',
  ],
  deleted: ['حُذف الأصل', 'Asset deleted'],
  month_ahead: ['لم يبدأ هذا الشهر بعد', 'This month hasn’t begun yet'],
  asset_gone: ['استُبعد هذا الأصل من قبل أو حُذف', 'This asset was already disposed of or deleted'],
})
addRefusals(fixedAssetText, 'asset_gone', 'month_ahead')
