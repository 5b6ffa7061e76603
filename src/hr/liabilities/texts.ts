import { moduleTexts } from '../../foundation/text/moduleTexts'

export const liabilityText = moduleTexts({
  title: ['مستحقات نهاية الخدمة والتأمينات', 'End-of-service & GOSI liabilities'],
  subtitle: [
    'التزام مكافأة نهاية الخدمة المتراكم حتى اليوم وفق المواد 84–87 من نظام العمل، واشتراكات التأمينات الاجتماعية الشهرية، ونسبة السعودة.',
    'Accrued end-of-service award to date under Saudi Labour Law art. 84–87, monthly GOSI contributions and Saudization share.',
  ],
  none: ['لا يوجد موظفون نشطون بعد.', 'No active employees yet.'],
  eosb: ['التزام نهاية الخدمة (إنهاء من صاحب العمل)', 'EOSB liability (employer termination)'],
  eosbr: ['إن استقال الجميع اليوم', 'If everyone resigned today'],
  gosier: ['تأمينات — حصة الشركة شهريًا', 'GOSI — employer share / month'],
  gosiee: ['تأمينات — حصة الموظفين شهريًا', 'GOSI — employee share / month'],
  gross: ['إجمالي الأجور الشهرية', 'Monthly gross payroll'],
  saud: ['نسبة السعودة', 'Saudization'],
  saudi_of: ['{saudi:سعودي واحد|سعوديان|# سعوديين|# سعوديًا|# سعودي} من {count}', '{saudi} Saudi of {count}'],
  missing: [
    '{n:موظف واحد|موظفان|# موظفين|# موظفًا|# موظف} بلا تاريخ تعيين — لا يُحتسب لهم التزام. أضف تاريخ التعيين من ملف الموظف.',
    '{n:# employee without a hire date is|# employees without a hire date are} excluded. Add the hire date in the employee file.',
  ],
  employee: ['الموظف', 'Employee'],
  department: ['القسم', 'Department'],
  nationality: ['الجنسية', 'Nationality'],
  saudi: ['سعودي', 'Saudi'],
  not_saudi: ['غير سعودي', 'Non-Saudi'],
  hire_date: ['تاريخ التعيين', 'Hire date'],
  years: ['سنوات الخدمة', 'Years of service'],
  wage: ['إجمالي الأجر', 'Gross wage'],
  by_termination: ['مكافأة (إنهاء)', 'EOSB (termination)'],
  by_resignation: ['مكافأة (استقالة)', 'EOSB (resignation)'],
  gosi_employer: ['تأمينات الشركة', 'GOSI employer'],
  gosi_employee: ['تأمينات الموظف', 'GOSI employee'],
  note: [
    'تقدير محاسبي بمعدلات النظام الافتراضية؛ راجع المؤسسة العامة للتأمينات الاجتماعية والمحاسب القانوني قبل الاعتماد.',
    'Accounting estimate using default statutory rates; confirm with GOSI and your auditor before booking.',
  ],
})
