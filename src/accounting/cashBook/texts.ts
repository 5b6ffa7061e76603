import { moduleTexts } from '../../foundation/text/moduleTexts'

export const cashBookText = moduleTexts({
  live: [
    'محفوظ ومرحّل حياً في قاعدة البيانات — وليس ذاكرة مؤقتة',
    'Saved and synced live to the database — not local memory',
  ],
  not_connected: [
    'تعذّر الوصول إلى قاعدة البيانات؛ قد لا تكون الحركات المعروضة هي الأحدث',
    'The database couldn’t be reached. What is shown may not be the latest',
  ],
  search: ['بحث بالبيان أو المرجع أو المبلغ', 'Search description, ref or amount'],
  net_movement: ['صافي الحركة', 'Net movement'],
  balance: ['الرصيد', 'Balance'],
  mode: ['العرض', 'View'],
  ledger: ['حركة الصندوق', 'Cash movements'],
  vouchers: ['سندات القبض والصرف', 'Receipt & payment vouchers'],
  vault: ['الصندوق/الطرفية', 'Cash box / terminal'],
  reconciliation: ['حالة المطابقة', 'Reconciliation'],
  reconciled: ['مطابَق', 'Reconciled'],
  unreconciled: ['غير مطابَق', 'Unreconciled'],
  expense_category: ['بند المصروف (عند صرف نقدي)', 'Expense category (for money spent)'],
  last_movement: ['آخر حركة', 'Last movement'],
  unassigned: ['حركات بنكية غير منسوبة لحساب', 'Bank movements not linked to an account'],
  unassigned_note: [
    'مجموع الحسابات أعلاه + هذا المبلغ = رصيد البنك الإجمالي.',
    'Accounts above + this amount = total bank balance.',
  ],
  delete_account: [
    'تبقى حركات الحساب في الدفتر، وتُحسب بعد الحذف ضمن الحركات غير المنسوبة لحساب.',
    'The movements of the account stay in the book. From then on they count as not linked to an account.',
  ],
  bad_iban: [
    'رقم الآيبان غير صحيح — يجب أن يبدأ بـ SA ويتكوّن من 24 خانة',
    'Invalid IBAN — must start with SA and have 24 characters',
  ],
  name_taken: [
    'يوجد حساب بنكي بنفس الاسم — الحركات تُنسب بالاسم فاختر اسماً مختلفاً',
    'A bank account with this name exists — movements are matched by name',
  ],
})
