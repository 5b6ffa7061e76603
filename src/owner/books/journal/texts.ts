import { moduleTexts } from '../../../foundation/text/moduleTexts'

export const journalText = moduleTexts({
  hand_off: ['الربط مع النظام المحاسبي للشركة الأم', 'Hand-off to the parent company accounting system'],
  // In Arabic the company's name follows.
  basis: ['قيود يومية متوازنة على أساس النقد (الإيراد عند الدفع) لشركة', 'Balanced cash-basis journal entries'],
  explanation: [
    'ضع أكواد حساباتهم في الجدول أدناه ثم نزّل الملف واستورده في نظامهم. الأكواد تُحفظ في هذا المتصفح.',
    'Put the parent company account codes below, download and import into their system. Codes are remembered in this browser.',
  ],
  from: ['من', 'From'],
  to: ['إلى', 'To'],
  balanced: ['متوازن', 'Balanced'],
  unbalanced: ['غير متوازن', 'Unbalanced'],
  entries: ['{n:قيد واحد|قيدان|# قيود|# قيدًا|# قيد}', '{n:# entry|# entries}'],
  print: ['طباعة', 'Print'],
  codes: ['أكواد الحسابات', 'Account codes'],
  preview: ['أول القيود', 'The first entries'],
  none: ['لا قيود في الفترة', 'No entries in the period'],

  title: ['قيود يومية للتصدير', 'Journal entries export'],
  count: ['عدد القيود', 'Entries'],
  total_debit: ['إجمالي المدين', 'Total debit'],
  total_credit: ['إجمالي الدائن', 'Total credit'],
  no: ['رقم القيد', 'Entry'],
  date: ['التاريخ', 'Date'],
  ref: ['المرجع', 'Ref'],
  description: ['البيان', 'Description'],
  account: ['كود الحساب', 'Account'],
  name: ['اسم الحساب', 'Account name'],
  debit: ['مدين', 'Debit'],
  credit: ['دائن', 'Credit'],
  no_entries: ['لا قيود', 'No entries'],
})
