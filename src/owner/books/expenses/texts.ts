import { addRefusals } from '../../../foundation/forms/saveMessages'
import { moduleTexts } from '../../../foundation/text/moduleTexts'

const RUN_FILE_41: [string, string] = [
  'نفّذ ملف المصروفات 41 في Supabase أولاً.',
  'Run SQL file 41 (expenses) in Supabase first.',
]

export const expenseText = moduleTexts({
  month: ['مصروفات هذا الشهر', 'This month'],
  month_vat: ['ضريبة مدخلات هذا الشهر', 'Input VAT this month'],
  active_recurring: ['قوالب متكررة نشطة', 'Active recurring'],
  due: [
    '{n:مصروف متكرر واحد مستحق|مصروفان متكرران مستحقان|# مصروفات متكررة مستحقة|# مصروفاً متكرراً مستحقاً}',
    '{n:# recurring expense|# recurring expenses} due',
  ],
  due_hint: ['مستحقة حتى اليوم ولم تُسجَّل بعد.', 'Due up to today and not recorded yet.'],
  record_now: ['تسجيلها الآن', 'Record now'],
  recorded: [
    'أُضيف {n:مصروف متكرر واحد|مصروفان متكرران|# مصروفات متكررة|# مصروفًا متكررًا|# مصروف متكرر}',
    '{n:# recurring expense|# recurring expenses} added',
  ],

  search: ['بحث بالمورّد أو الوصف أو المرجع', 'Search vendor, description or reference'],
  all_categories: ['كل الفئات', 'All categories'],
  new: ['مصروف جديد', 'New expense'],
  new_recurring: ['مصروف متكرر', 'Recurring expense'],
  none: ['لا مصروفات', 'No expenses'],
  date: ['التاريخ', 'Date'],
  category: ['الفئة', 'Category'],
  recurs: ['متكرر', 'recurring'],
  vendor_description: ['المورّد / الوصف', 'Vendor / description'],
  net: ['الصافي', 'Net'],
  vat: ['ضريبة المدخلات', 'Input VAT'],
  total: ['الإجمالي', 'Total'],
  deleted: ['حُذف المصروف', 'Expense deleted'],

  recurring: ['المصروفات المتكررة', 'Recurring expenses'],
  day: ['يوم', 'day'],
  active: ['نشط', 'Active'],
  paused: ['متوقف', 'Paused'],

  vendor: ['المورّد', 'Vendor'],
  description: ['الوصف', 'Description'],
  amount: ['المبلغ المدفوع (شامل الضريبة)', 'Amount paid (incl. VAT)'],
  vat_inside: ['ضريبة المدخلات داخل المبلغ', 'Input VAT inside the amount'],
  auto_vat: ['احسب {p}% تلقائياً', 'Compute {p}% automatically'],
  method: ['طريقة الدفع', 'Method'],
  ref: ['المرجع / رقم فاتورة المورّد', 'Reference / vendor invoice'],
  bank_account: ['الحساب البنكي المسدَّد منه', 'Paid from bank account'],
  saved: ['حُفظ المصروف', 'Expense saved'],
  vat_within_amount: ['تحقق من المبلغ وضريبة المدخلات', 'Check the amount and input VAT'],

  recurring_title: ['مصروف متكرر شهرياً', 'Monthly recurring expense'],
  name: ['الاسم', 'Name'],
  monthly_amount: ['المبلغ الشهري (شامل الضريبة)', 'Monthly amount (incl. VAT)'],
  day_of_month: ['يوم الشهر (1-28)', 'Day of month (1-28)'],
  starts: ['يبدأ من', 'Starts'],
  recurring_saved: ['حُفظ المصروف المتكرر', 'Recurring expense saved'],

  'public.platform_expenses': RUN_FILE_41,
  'public.platform_recurring_expenses': RUN_FILE_41,
})
addRefusals(expenseText, 'vat_within_amount', 'public.platform_expenses', 'public.platform_recurring_expenses')
