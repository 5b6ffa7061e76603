import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What locked sections say, and the request to open one. */
export const lockText = moduleTexts({
  controls: ['الضوابط المالية وتجميع المجموعة', 'Finance controls & group consolidation'],
  controls_d: [
    'دليل الحسابات، حدود الاعتماد، وتجميع الشركات. الأقسام المقفلة لا تُفتح إلا بطلب رسمي يوافق عليه مالك المنصة.',
    'Chart of accounts, approval limits and consolidation across companies. Locked sections open only after a formal request approved by the platform owner.',
  ],
  locked: ['هذا القسم مقفل', 'This section is locked'],
  locked_d: [
    'يؤثر مباشرة على السجلات المحاسبية، لذلك لا يُفتح إلا بطلب رسمي يوافق عليه مالك المنصة.',
    'It directly affects the accounting records, so it opens only through a formal request approved by the platform owner.',
  ],
  ask: ['طلب فتح رسمي', 'Formal request to unlock'],
  pending: ['طلبك قيد المراجعة', 'Your request is under review'],
  pending_d: ['سيُفتح القسم فور موافقة مالك المنصة.', 'The section opens as soon as the platform owner approves.'],
  rejected: ['رُفض الطلب السابق', 'The previous request was rejected'],
  revoked: ['سُحب الفتح', 'Access was withdrawn'],
  open: ['القسم مفتوح', 'Section unlocked'],
  open_d: ['بموجب طلب رسمي', 'under a formal request'],
  on: ['بتاريخ', 'on'],
  note: ['ملاحظة المالك', 'Owner note'],
  nosql: ['لتفعيل هذه الميزة نفّذ ملف {f} في Supabase.', 'To enable this feature, run {f} in Supabase.'],
  title: ['طلب فتح رسمي', 'Formal unlock request'],
  risks: ['المخاطر', 'Risks'],
  name: ['الاسم الكامل (ثلاثي على الأقل)', 'Full name (at least three words)'],
  job: ['المسمى الوظيفي', 'Job title'],
  idn: ['رقم الهوية الوطنية / الإقامة (10 أرقام)', 'National ID / Iqama number (10 digits)'],
  ack: [
    'أقرّ بما ورد في هذا الخطاب وأتحمل مسؤولية القرارات في هذا القسم',
    'I acknowledge this letter and accept responsibility for decisions in this section',
  ],
  send: ['إرسال الطلب', 'Send request'],
  sent: ['أُرسل طلبك إلى مالك المنصة', 'Your request was sent to the platform owner'],
  e_name: ['اكتب الاسم الكامل (ثلاث كلمات على الأقل)', 'Enter the full name (at least three words)'],
  e_title: ['اكتب المسمى الوظيفي', 'Enter the job title'],
  e_id: [
    'رقم الهوية/الإقامة غير صحيح (10 أرقام تبدأ بـ1 أو 2)',
    'ID/Iqama number is invalid (10 digits starting with 1 or 2)',
  ],
  e_ack: ['يجب الإقرار قبل الإرسال', 'You must acknowledge before sending'],
  rec: [
    'يُوصى بأن يتولى هذا القسم مدير مالي أو مدقق حسابات مؤهل.',
    'A qualified finance manager or auditor should manage this section.',
  ],
})
