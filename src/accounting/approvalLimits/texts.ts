import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the limits of purchase approvals say. */
export const approvalLimitText = moduleTexts({
  title: ['حدود اعتماد المشتريات', 'Purchase approval limits'],
  d: [
    'أقصى قيمة لأمر الشراء يستطيع معتمد هذا القسم تقدمته من «بانتظار الاعتماد». بلا حد = بلا سقف. المالك والمدير بلا سقف دائماً.',
    'The largest purchase order an approver of this department may move on from "awaiting approval". No limit = no ceiling. Owner and admin are never limited.',
  ],
  hr: ['الموارد البشرية', 'HR'],
  warehouse: ['المستودعات', 'Warehouse'],
  finance: ['المالية', 'Finance'],
  sar: ['ريال', 'SAR'],
  save: ['حفظ', 'Save'],
  clear: ['إزالة الحد', 'Remove limit'],
  nolimit: ['بلا حد', 'No limit'],
  bad: ['أدخل مبلغاً صحيحاً (0 أو أكثر)', 'Enter a valid amount (0 or more)'],
  saved: ['حُفظ الحد', 'Limit saved'],
  removed: ['أُزيل الحد', 'Limit removed'],
})
