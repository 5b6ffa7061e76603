import { moduleTexts } from '../../../foundation/text/moduleTexts'

/** The texts of a cashier's card: Arabic, English. */
export const cardText = moduleTexts({
  code: ['الكود', 'Code'],
  branch: ['الفرع', 'Branch'],
  phone: ['الجوال', 'Phone'],
  login: ['حساب الدخول', 'Login'],
  allowed: ['نقاط البيع المسموحة', 'Registers allowed'],
  cap: ['خصم', 'Cap'],
  register_cap: ['حد النقطة', 'register'],
  refund: ['مرتجع', 'refund'],
  close: ['إغلاق وردية', 'close shift'],
  no_grants: ['لا صلاحيات ممنوحة بعد.', 'No access granted yet.'],
  how: ['كيف يفتح الكاشير شاشة البيع؟', 'How does the cashier reach the till?'],
  no_login: [
    'هذا الموظف بلا حساب دخول بعد: أنشئ له حسابًا من الموارد البشرية ثم «المستخدمون والصلاحيات».',
    'This employee has no login yet: create one under HR → Users & permissions.',
  ],
  step_login: [
    'أنشئ للموظف حساب دخول (الموارد البشرية ← المستخدمون والصلاحيات) وفعّل له صلاحية «نقاط البيع».',
    'Create a login for the employee (HR → Users & permissions) and enable the “Point of sale” permission.',
  ],
  step_grant: [
    'امنحه صلاحية على نقطة بيع من هذه الشاشة (زر «منح صلاحية»).',
    'Grant access to a register from this screen (“Grant access”).',
  ],
  step_open: [
    'يفتح الرابط أدناه على جهاز الكاشير ويدخل ببريده وكلمة سره، فتظهر له نقاطه فقط.',
    'He opens the link below on the till device and signs in; only his registers appear.',
  ],
  system: ['رابط النظام', 'System'],
  offline: ['دون إنترنت', 'Offline till'],
  copy: ['نسخ', 'Copy'],
  copied: ['نُسخ الرابط', 'Link copied'],
  not_copied: ['تعذّر النسخ، انسخه يدويًا', 'Copy failed, copy it manually'],
  open_till: ['فتح شاشة البيع الآن', 'Open the till now'],
  print: ['طباعة بطاقة الكاشير', 'Print cashier card'],
  // On paper
  system_link: ['رابط النظام', 'System link'],
  register: ['نقطة البيع', 'Register'],
  role: ['الدور', 'Role'],
  discount_cap: ['حد الخصم', 'Discount cap'],
  none_granted: ['لا صلاحيات ممنوحة', 'No access granted'],
})
