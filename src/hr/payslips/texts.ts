import { moduleTexts } from '../../foundation/text/moduleTexts'

export const payslipText = moduleTexts({
  title: ['قسائم الرواتب', 'Payslips'],
  subtitle: [
    'قسيمة مطبوعة لكل موظف من مسيّر رواتب معتمد (الأساسي والبدلات والاستقطاعات والصافي).',
    'A printable payslip per employee from a saved payroll run.',
  ],
  no_runs: ['لا توجد مسيّرات رواتب معتمدة بعد. اعتمد مسيّر الرواتب من تبويب الرواتب أولًا.', 'No saved payroll runs yet.'],
  run: ['مسير الرواتب', 'Payroll run'],
  print_all: ['طباعة الكل', 'Print all'],
  print: ['طباعة', 'Print'],

  payslip: ['قسيمة راتب', 'Payslip'],
  employee_facts: ['بيانات الموظف', 'Employee'],
  employee: ['الموظف', 'Employee'],
  code: ['الرقم الوظيفي', 'Code'],
  job: ['المسمى الوظيفي', 'Job title'],
  department: ['القسم', 'Department'],
  payment: ['بيانات الصرف', 'Payment'],
  pay_month: ['شهر الاستحقاق', 'Pay month'],
  iban: ['الآيبان', 'IBAN'],
  method: ['طريقة الصرف', 'Method'],
  by_bank: ['تحويل بنكي', 'Bank transfer'],
  in_cash: ['نقدًا', 'Cash'],
  item: ['البند', 'Item'],
  amount: ['المبلغ', 'Amount'],
  earnings: ['المستحقات', 'Earnings'],
  gross: ['إجمالي المستحقات', 'Gross'],
  deductions: ['الاستقطاعات', 'Deductions'],
  total_deductions: ['إجمالي الاستقطاعات', 'Total deductions'],
  net_pay: ['صافي الراتب', 'Net pay'],
  note: [
    'صافي الراتب = إجمالي المستحقات − إجمالي الاستقطاعات. قسيمة مولّدة من مسيّر الرواتب المعتمد.',
    'Net pay = gross − deductions. Generated from the approved payroll run.',
  ],
  differs: [
    'تنبيه: الصافي المسجّل في المسيّر يختلف عن حساب البنود.',
    'Warning: the net recorded in the run differs from the computed lines.',
  ],
  signed_by_employee: ['توقيع الموظف (استلام)', 'Employee signature (received)'],
  accountant: ['المحاسب', 'Accountant'],
  management: ['اعتماد الإدارة', 'Management approval'],
})
