import { moduleTexts } from '../text/moduleTexts'

/** What lists, their forms and their documents say of themselves. */
export const reportText = moduleTexts({
  previous: ['السابق', 'Previous'],
  next: ['التالي', 'Next'],
  add_line: ['إضافة سطر', 'Add line'],
  remove_line: ['حذف السطر {n}', 'Remove line {n}'],
  confirm_delete: ['تأكيد الحذف', 'Confirm'],
  delete: ['حذف', 'Delete'],
  window_refused: ['تعذّر فتح نافذة الطباعة', 'The print window could not be opened'],
  file_failed: ['تعذّر إنشاء الملف. أعد المحاولة.', 'The file could not be created. Try again.'],
  first_of_all: [
    'هذه أول {shown} من {total:سجل واحد|سجلين|# سجلات|# سجلًا|# سجل}.',
    'These are the first {shown} of {total} records.',
  ],
  bad_period: ['تاريخ البداية بعد تاريخ النهاية', 'The start date is after the end date'],
  print: ['طباعة', 'Print'],
  none: ['لا توجد سجلات', 'No records'],
  open: ['فتح', 'Open'],
  no_match: ['لا توجد نتائج مطابقة.', 'Nothing matches.'],
  no_records: ['لا توجد سجلات.', 'No records.'],
  group_total: ['إجمالي المجموعة', 'Group total'],
  all_groups: ['إجمالي كل المجموعات', 'Total of all groups'],
  total: ['الإجمالي', 'Total'],
  actions: ['الإجراءات', 'Actions'],
  status: ['الحالة', 'Status'],
  all_statuses: ['كل الحالات', 'All statuses'],
  from: ['من', 'from'],
  to: ['إلى', 'to'],
  all: ['الكل', 'All'],
  period: ['الفترة', 'Period'],
  filters: ['عوامل التصفية', 'Filters'],
  remove_condition: ['حذف الشرط', 'Remove condition'],
  search: ['بحث', 'Search'],
  search_hint: ['بحث...', 'Search...'],
  new: ['جديد', 'New'],
  not_enabled: [
    'هذه الميزة غير مفعّلة بعد في قاعدة البيانات. نفّذ ملف SQL التالي في Supabase ثم أعد تحميل الصفحة: ',
    'This feature is not enabled in the database yet. Run this SQL file in Supabase, then reload: ',
  ],
})

/** What the panel says in which users choose what a report shows. */
export const reportOptionsText = moduleTexts({
  btn: ['خيارات التقرير', 'Report options'],
  cols: ['الأعمدة المعروضة', 'Visible columns'],
  sort: ['الترتيب', 'Sort'],
  none: ['— بدون —', '— none —'],
  asc: ['تصاعدي', 'Ascending'],
  desc: ['تنازلي', 'Descending'],
  group: ['تجميع حسب', 'Group by'],
  cond: ['شروط على أي عمود', 'Conditions on any column'],
  add: ['إضافة شرط', 'Add condition'],
  pick: ['اختر العمود', 'Pick column'],
  value: ['القيمة', 'Value'],
  to: ['إلى', 'to'],
  reset: ['إعادة الضبط', 'Reset'],
  close: ['إغلاق', 'Close'],
})

/** What the cards above a list of documents say. */
export const listSummaryText = moduleTexts({
  count: ['عدد الفواتير', 'Invoices'],
  total: ['الإجمالي', 'Total'],
  after_credits: ['الإجمالي بعد الإشعارات الدائنة', 'Total after credit notes'],
  charts: ['الرسوم', 'Charts'],
  vat: ['ضريبة القيمة المضافة', 'VAT'],
  avg: ['متوسط الفاتورة', 'Avg invoice'],
  credit: ['آجل', 'On credit'],
  cancelled: ['ملغاة: {n}', 'Cancelled: {n}'],
  trend: ['الاتجاه الشهري ضمن الفترة', 'Monthly trend in period'],
  topS: ['أكبر العملاء', 'Top customers'],
  topP: ['أكبر الموردين', 'Top suppliers'],
  pay: ['طريقة الدفع', 'Payment method'],
  other: ['أخرى', 'Other'],
  net: ['الصافي قبل الضريبة', 'Net before VAT'],
})
