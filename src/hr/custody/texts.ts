/*
 * Holds the Arabic and English wording for the custody counters and the printed receipt, looked up
 * by language and key. It also hands one of these texts on as a refusal message.
 */
import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * In each pair Arabic comes first and English second. The keys form the type that callers take
 * from the function's second parameter, so removing a key that is still used fails type checking.
 */
export const custodyText = moduleTexts({
  open: ['عهد مسلّمة حاليًا', 'Currently issued'],
  holders: ['موظفون لديهم عهد', 'Employees holding assets'],
  returned: ['مستردة', 'Returned'],
  lost: ['مفقودة', 'Lost'],

  receipt: ['محضر تسليم عهدة', 'Custody handover receipt'],
  holder_and_asset: ['بيانات الموظف والأصل', 'Employee & asset'],
  employee: ['الموظف', 'Employee'],
  asset: ['الأصل', 'Asset'],
  category: ['الفئة', 'Category'],
  serial: ['الرقم التسلسلي', 'Serial no.'],
  handover: ['التسليم والاسترداد', 'Handover & return'],
  issued_on: ['تاريخ التسليم', 'Issued on'],
  condition_out: ['الحالة عند التسليم', 'Condition when issued'],
  returned_on: ['تاريخ الاسترداد', 'Returned on'],
  condition_in: ['الحالة عند الاسترداد', 'Condition when returned'],
  undertaking: [
    'أقرّ أنا الموظف المذكور بأنني استلمت الأصل أعلاه بحالة جيدة وأتعهد بالمحافظة عليه وإعادته عند طلب الشركة أو عند انتهاء خدمتي.',
    'I, the employee named above, confirm receiving the asset in good condition and undertake to look after it and return it on request or when my service ends.',
  ],
  hr: ['مسؤول الموارد البشرية', 'HR'],
  manager: ['المدير', 'Manager'],

  custody_left: ['انتهت خدمة هذا الموظف', 'This employee has left the company'],
})
// Runs once, when this module is first imported. The key has to stay in the table above although
// no screen here asks for it directly.
addRefusals(custodyText, 'custody_left')
