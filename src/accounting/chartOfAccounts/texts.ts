import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the chart of accounts says. */
export const chartText = moduleTexts({
  title: ['دليل الحسابات', 'Chart of accounts'],
  base: ['الحسابات الأساسية (ثابتة)', 'Built-in accounts (fixed)'],
  custom: ['الحسابات المخصصة', 'Custom accounts'],
  code: ['الرقم (4 خانات)', 'Code (4 digits)'],
  name_ar: ['الاسم بالعربية', 'Arabic name'],
  name_en: ['الاسم بالإنجليزية', 'English name'],
  kind: ['النوع', 'Type'],
  add: ['إضافة حساب', 'Add account'],
  on: ['مفعّل', 'Active'],
  off: ['معطّل', 'Inactive'],
  none: ['لا حسابات مخصصة بعد', 'No custom accounts yet'],
  hint: [
    'الحساب المستخدم في قيد لا يُحذف، يُعطَّل فقط.',
    'An account used in an entry is never deleted, only deactivated.',
  ],
  asset: ['أصول', 'Assets'],
  expense: ['مصروفات', 'Expenses'],
  liability: ['التزامات', 'Liabilities'],
  equity: ['حقوق ملكية', 'Equity'],
  revenue: ['إيرادات', 'Revenue'],
  dr: ['مدين', 'Debit'],
  cr: ['دائن', 'Credit'],
})

/** What is wrong with an account that somebody adds. */
export const accountErrorText = moduleTexts({
  code: ['الرقم يجب أن يكون 4 أرقام', 'Code must be 4 digits'],
  builtin: ['هذا الرقم لحساب أساسي ثابت', 'This code belongs to a fixed built-in account'],
  duplicate: ['الرقم مستخدم', 'Code already used'],
  name: ['أدخل الاسم بالعربية', 'Enter the Arabic name'],
  kind: ['اختر النوع', 'Choose a type'],
})
