import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the check of an approval, and the paper that bears its code, say. */
export const approvalText = moduleTexts({
  print_title: ['مستند طلب معتمد', 'Approved request document'],
  print_open: ['طلب', 'Request'],
  verify_prompt: ['الصق رمز التحقق أو محتوى الباركود', 'Paste the verification code or the barcode content'],
  verify_btn: ['تحقق', 'Verify'],
  v_valid: ['اعتماد صحيح وموثّق', 'Valid, documented approval'],
  v_invalid: [
    'تحذير: السجل أو محتوى الطلب تغيّر بعد الاعتماد',
    'Warning: the record or the request content changed after approval',
  ],
  v_not_found: ['لا يوجد اعتماد بهذا الرمز في منشأتك', 'No approval with this code in your establishment'],
  v_content: ['محتوى الطلب لم يتغيّر', 'Request content unchanged'],
  v_chain: ['سلسلة الاعتمادات سليمة', 'Approval chain intact'],
  v_record: ['سجل الاعتماد سليم', 'Approval record intact'],
  v_decision: ['القرار', 'Decision'],
  v_approver: ['المعتمِد', 'Approver'],
  v_title: ['المسمى', 'Position'],
  v_dept: ['الجهة', 'Party'],
  v_when: ['وقت الاعتماد', 'Approved at'],
})
