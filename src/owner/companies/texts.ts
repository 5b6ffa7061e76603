import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const companyText = moduleTexts({
  list_title: [
    'بوابة الربط المباشر والاعتماد — زاتكا (ZATCA Integration Hub)',
    'Direct Integration & Accreditation Gateway — ZATCA (ZATCA Integration Hub)',
  ],
  list_hint: [
    'اختر مشتركاً لفتح بوابة تأهيله. المفتاح الخاص لا يغادر الخزنة المشفّرة على الخادم.',
    'Pick a subscriber to open their onboarding gateway. The private key never leaves the encrypted vault on the server.',
  ],
  search: ['الاسم أو البريد أو الجوال أو الرقم الضريبي', 'Name, e-mail, mobile or VAT number'],
  vat: ['الرقم الضريبي (15 خانة)', 'VAT number (15 digits)'],
  environment: ['البيئة', 'Environment'],
  open_hub: ['فتح البوابة', 'Open gateway'],
  none: ['لا توجد سجلات', 'No records'],

  tab_access: ['الوصول', 'Access'],
  tab_zatca: ['ZATCA', 'ZATCA'],
  tab_contact: ['التواصل', 'Contact'],

  reset_title: ['إعادة تعيين كلمة المرور الطارئة', 'Emergency password reset'],
  reset_hint: [
    'يولّد الخادم كلمة مرور مؤقتة عشوائية ويضبطها على حساب المشترك فوراً؛ وتتوقف كلمته القديمة عن العمل. ويُلزم باختيار كلمة جديدة عند أول دخول.',
    "The server generates a random temporary password and sets it on the subscriber's account immediately; their old password stops working. They are forced to choose a new password at first sign-in.",
  ],
  reset_btn: ['توليد كلمة مرور مؤقتة', 'Generate temporary password'],
  reset_confirm: [
    'ستُستبدل كلمة مرور {email} فوراً بكلمة مؤقتة. هل أنت متأكد؟',
    "{email}'s password will be replaced immediately with a temporary one. Are you sure?",
  ],
  reset_go: ['نعم، ولّدها', 'Yes, generate it'],
  temp_pw: ['كلمة المرور المؤقتة', 'Temporary password'],
  temp_copy: ['نسخ كلمة المرور', 'Copy the password'],
  temp_hides: ['تختفي من الشاشة خلال {n} ث', 'Hides from the screen in {n} s'],
  hide_now: ['إخفاء الآن', 'Hide now'],
  temp_note: [
    'سلّمها للمشترك عبر قناة آمنة. لا تُخزَّن ولا تُسجَّل في أي مكان ولن تظهر مرة أخرى.',
    'Hand it to the subscriber through a secure channel. It is not stored or logged anywhere and will not be shown again.',
  ],
  temp_wiped: [
    'أُزيلت كلمة المرور من الشاشة. ولّد من جديد لرؤية كلمة أخرى.',
    'The password was removed from the screen. Generate again to see a new one.',
  ],
  reveal_toggle: ['نافذة الإظهار الطارئة (20 ثانية)', 'Emergency reveal window (20 seconds)'],
  reveal_hint: [
    'عند التفعيل تُمسح كلمة المرور المؤقتة من الشاشة والذاكرة بعد 20 ثانية. وعند الإيقاف تبقى ظاهرة حتى تضغط إخفاء.',
    'When on, the temporary password is wiped from the screen and memory after 20 seconds. When off, it stays visible until you press Hide.',
  ],

  wa_hello: ['السلام عليكم، معكم فريق NAVO-ERP v3.', 'Hello, this is the NAVO-ERP v3 team.'],
  wa_open: ['فتح محادثة واتساب', 'Open WhatsApp chat'],
  phone_invalid: [
    'رقم الجوال غير صالح أو غير موجود (مطلوب جوال سعودي يبدأ بـ ‎+9665‎).',
    'The mobile number is invalid or missing (a Saudi mobile starting with +9665 is required).',
  ],
  send_email: ['إرسال بريد إلكتروني', 'Send e-mail'],
})

/** How far a company is with its electronic invoices. */
export const ZATCA_STATUSES: StatusTable<'not_started' | 'in_progress' | 'csid_active'> = {
  not_started: { ar: 'لم يبدأ', en: 'Not started', tone: 'none' },
  in_progress: { ar: 'قيد التنفيذ', en: 'In progress', tone: 'warn' },
  csid_active: {
    ar: 'مفعّل — شهادة امتثال CSID (ليست إنتاجية)',
    en: 'Active — Compliance CSID (not production)',
    tone: 'good',
  },
}
