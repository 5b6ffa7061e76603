import { moduleTexts } from '../../foundation/text/moduleTexts'

export const spendingText = moduleTexts({
  expenses: ['تقرير المصروفات', 'Expenses report'],
  expenses_sub: ['المصروفات حسب التصنيف والتفصيل', 'Expenses by category and in detail'],
  count: ['عدد المصروفات', 'Expenses'],
  total: ['الإجمالي', 'Total'],
  categories: ['عدد التصنيفات', 'Categories'],
  by_category: ['حسب التصنيف', 'By category'],
  detail: ['التفصيل', 'Detail'],
  before_vat: ['المبالغ قبل ضريبة القيمة المضافة.', 'Amounts are before VAT.'],
  partly_listed: [
    'في الفترة {count:مصروف واحد|مصروفان|# مصروفات|# مصروفًا|# مصروف}، والتفصيل يعرض أحدث {listed} منها. اختر فترة أقصر لتراها كاملة.',
    'The period holds {count} expenses, and the detail shows the newest {listed}. Choose a shorter period to see every one.',
  ],

  payroll: ['تقرير الرواتب', 'Payroll report'],
  payroll_sub: ['مسيّرات الرواتب المعتمدة في الفترة', 'Approved payroll runs in the period'],
  runs: ['عدد المسيّرات', 'Runs'],
  total_payroll: ['إجمالي الرواتب', 'Total payroll'],
  gosi_employee: ['حصة الموظف (تأمينات)', 'GOSI employee'],
  gosi_employer: ['حصة صاحب العمل', 'GOSI employer'],
  payroll_runs: ['مسيّرات الرواتب', 'Payroll runs'],
  no_runs: ['لا توجد مسيّرات رواتب في هذه الفترة', 'No payroll runs in this period'],
})
