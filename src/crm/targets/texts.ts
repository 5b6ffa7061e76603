/*
 * Holds the wording of the targets and commission screens in Arabic and English, and the steps
 * that a commission statement can go through. Components look texts up by key and language. One of
 * the texts is also registered as a refusal message, so that a decision that came too late can be
 * explained to the user.
 */
import type { CommissionStatement } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import { CANCELLED } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Each pair is Arabic first, then English. Names in braces, such as {file} or {amount}, are filled
 * in by the caller and must be the same in both languages. A count lists its plural forms between
 * bars: four in Arabic, two in English. The table looks up "target" and "rate" through its own
 * field names, so those keys can't be renamed here alone.
 */
export const targetText = moduleTexts({
  not_ready: [
    'الأهداف والعمولة غير مفعّلة بعد: نفّذ الترحيل {file} في Supabase ثم أعد التحميل.',
    'Targets & commission are not enabled yet: run migration {file} in Supabase and reload.',
  ],
  month: ['الشهر', 'Month'],
  net_sales: ['صافي المبيعات', 'Net sales'],
  target: ['الهدف', 'Target'],
  achievement: ['نسبة التحقيق', 'Achievement'],
  commission_due: ['العمولة المستحقة', 'Commission due'],
  by_person: ['الأداء حسب المندوب', 'Performance by salesperson'],
  by_person_hint: [
    'العمولة = النسبة × صافي المبيعات، وتُستحق عند تحقيق الهدف (أو عند عدم تحديد هدف). تُنسب المبيعات إلى المندوب المسجّل في الفاتورة، وتُخصم الإشعارات الدائنة من مندوب الفاتورة الأصلية.',
    'Commission = rate × net sales, earned when the target is met (or when no target is set). Sales belong to the salesperson on the invoice; credit notes reduce the original invoice’s salesperson.',
  ],
  no_data: ['لا توجد بيانات لهذا الشهر', 'No data for this month'],
  salesperson: ['المندوب', 'Salesperson'],
  invoices: ['الفواتير', 'Invoices'],
  sales: ['المبيعات (قبل الضريبة)', 'Sales (before VAT)'],
  achieved: ['المحقق', 'Achieved'],
  rate: ['نسبة العمولة %', 'Commission %'],
  commission: ['العمولة', 'Commission'],
  unassigned: ['غير محدد / الشركة', 'Unassigned / company'],
  met: ['تحقق', 'Met'],
  not_met: ['لم يتحقق', 'Not met'],
  save: ['حفظ', 'Save'],
  new_name: ['اسم المندوب', 'Salesperson name'],
  add_person: ['إضافة مندوب', 'Add salesperson'],
  already_listed: ['هذا المندوب موجود في القائمة', 'This salesperson is already listed'],

  generate: ['إنشاء الكشوف', 'Generate'],
  generated: ['أُنشئ {n:كشف عمولة واحد|كشفا عمولة|# كشوف عمولة|# كشف عمولة}.', '{n:# statement|# statements} created.'],
  drafts: ['مسودات', 'Drafts'],
  approved_unpaid: ['معتمدة غير مصروفة', 'Approved, unpaid'],
  paid: ['مصروفة', 'Paid'],
  marked_paid: [
    'سُجّلت عمولة {name} مصروفة: {amount}. النظام لا يصرفها، فاصرفها مع الرواتب، أو بسند صرف فئته غير «الرواتب والأجور» حتى لا تُخصم من راتبه.',
    'The commission of {name} is marked as paid: {amount}. The system doesn’t pay it, so pay it with the wages, or by a voucher whose category isn’t “Salaries & Wages”: that one comes off the salary.',
  ],
  commission_decided: [
    'غيّر مستخدم آخر حالة هذا الكشف، فلم يتغيّر شيء الآن',
    'Somebody else has decided on this statement; nothing was changed now',
  ],
})

// Refers to the text by its key, so renaming the key above means changing it here as well.
addRefusals(targetText, 'commission_decided')

/**
 * Next lists the statuses that may follow. A draft is approved and then paid, and can be cancelled
 * at either step before payment; it can't go from draft straight to paid. Paid and cancelled are
 * final. For cancelled, the empty list stands after the spread so that it wins over whatever the
 * shared entry brings.
 */
export const COMMISSION_STATUSES: StatusTable<CommissionStatement['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'warn', next: ['approved', 'cancelled'] },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'info', next: ['paid', 'cancelled'] },
  paid: { ar: 'مصروف', en: 'Paid', tone: 'good', next: [] },
  cancelled: { ...CANCELLED, next: [] },
}
