import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the audit log says. */
export const auditText = moduleTexts({
  title: ['سجل تدقيق الشركة', 'Company audit log'],
  not_enabled: ['سجل التدقيق غير مفعّل بعد — شغّل الملف', 'Audit log is not enabled yet — run'],
  logged: ['المسجّل', 'Logged'],
  deletions: ['عمليات الحذف', 'Deletions'],
  hint: [
    'اختر من القوائم (المستخدم ونوع السجل والعملية والحقل والفترة، أو «الكل»)، واضغط «بحث»، ثم اطبع أو صدّر. لا تُعرض القائمة كاملة.',
    'Pick from the lists (user, record type, action, field, period — or “All”), press Search, then print or export. The full list is not shown.',
  ],

  all: ['الكل', 'All'],
  user: ['المستخدم', 'User'],
  table: ['نوع السجل', 'Record type'],
  action: ['العملية', 'Action'],
  changed_field: ['الحقل المتغيّر', 'Changed field'],
  period: ['الفترة', 'Period'],
  search: ['بحث', 'Search'],
  clear: ['مسح', 'Clear'],

  results: ['النتائج', 'Results'],
  none: ['لا توجد عمليات مطابقة.', 'No matching actions.'],
  more: ['عرض المزيد', 'Show more'],
  when: ['الوقت', 'When'],
  record: ['السجل', 'Record'],
  changes: ['التغييرات', 'Changes'],

  subtitle: ['نتائج البحث المحدد', 'Selected search results'],
  field: ['الحقل', 'Field'],
  count: ['عدد النتائج', 'Results'],
  id: ['المعرّف', 'ID'],
})
