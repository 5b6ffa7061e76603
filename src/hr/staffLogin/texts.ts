import { moduleTexts } from '../../foundation/text/moduleTexts'

export const staffLoginText = moduleTexts({
  title: ['حساب دخول آمن للموظف (الخادم يفرض الصلاحيات)', 'Secure employee login (permissions enforced by the server)'],
  about: [
    'يدخل الموظف بالبريد أعلاه وكلمة المرور هنا، ولا يرى قاعدة البيانات إلا ما تسمح به الصلاحيات. بعد تعديل المصفوفة اضغط «حفظ على الخادم».',
    'The employee signs in with the email above and this password. After editing the matrix press "Save on server".',
  ],
  stopped: [
    'حساب الدخول موقوف، ولا يفتحه حفظ الموظف، بل «حفظ على الخادم» أو كلمة مرور جديدة.',
    'This login is disabled. Saving the employee doesn’t open it; "Save on server" or a new password does.',
  ],
  save_first: [
    'اكتب كلمة مرور ليُنشأ حساب الدخول عند حفظ الموظف.',
    'Enter a password: the login is then created with the employee.',
  ],
  password: ['كلمة المرور (10 أحرف+، اتركها فارغة للإبقاء)', 'Password (10+ chars, blank to keep)'],
  generate: ['توليد كلمة مرور مؤقتة قوية', 'Generate a strong temporary password'],
  temporary: [
    'مؤقتة: سيُطلب من الموظف تغييرها عند أول دخول، فلا تعرفها أنت بعد ذلك.',
    'Temporary: the employee must change it at first sign-in.',
  ],
  handover: [
    'سلّم الموظف كلمة المرور المؤقتة هذه (لن تظهر مرة أخرى):',
    'Give the employee this temporary password (shown once):',
  ],
  save: ['حفظ على الخادم', 'Save on server'],
  disable: ['إيقاف الحساب', 'Disable login'],
  saved: ['حُفظ حساب الدخول والصلاحيات على الخادم', 'Login and permissions saved on the server'],
  disabled: ['أُوقف حساب الدخول', 'Login disabled'],
  password_of: ['كلمة مرور {name}', 'Password of {name}'],
  failed: ['تعذّر تنفيذ العملية', 'Operation failed'],
})

/** By the codes with which the function refuses. */
export const STAFF_LOGIN_ERRORS = moduleTexts({
  owner_only: ['هذه العملية للمدير العام فقط', 'Owner only'],
  bad_email: ['بريد غير صالح', 'Invalid email'],
  weak_password: ['كلمة المرور 10 أحرف على الأقل', 'Password must be at least 10 characters'],
  email_in_use: ['هذا البريد مرتبط بشركة أخرى', 'Email belongs to another company'],
  email_of_colleague: ['يدخل {name} بهذا البريد', '{name} signs in with this email'],
  create_failed: [
    'تعذّر إنشاء الحساب (قد يكون البريد مسجلاً مسبقاً)',
    'Could not create the account (email may already exist)',
  ],
  unauthorized: ['انتهت الجلسة، أعد الدخول', 'Session expired'],
  unreachable: ['تعذّر الاتصال بالخادم', 'Server unreachable'],
})
