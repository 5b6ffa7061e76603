/*
 * Holds the wording of the onboarding screens in Arabic and English: labels and messages, the
 * names of the choices, and the help for each step. The choice tables are keyed by the values
 * stored in the company's columns, so the forms pass them whole to a select and get a storable
 * value back. The step help is a list found by position: ZatcaStepCard reads entry step - 1, so
 * its order must follow the order of the steps.
 */
import type { TenantCompany } from '../../foundation/backend/schema'
import type { Bilingual } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Looked up by language and key, with the Arabic text first in each pair. The groups follow the
 * steps on screen, and the last one belongs to the form for noting the status by hand. Some
 * entries serve both forms, such as vat_invalid and environment, so a new wording shows in both.
 * The lengths named here, 15 digits for the VAT number and 6 for the code, are enforced by the
 * patterns of the inputs; a change to one side has to be made on the other.
 */
export const onboardingText = moduleTexts({
  collect: ['اجمع بيانات العميل', "Collect the client's data"],
  collect_body: [
    'اطلب من العميل: رمز التفعيل (OTP) من منصة فاتورة، والرقم الضريبي (15 خانة)، والاسم التجاري الرسمي، والعنوان الوطني.',
    'Ask the client for: the OTP from the Fatoora platform, the 15-digit VAT number, the official trade name, and the National Address.',
  ],
  send_letter: ['إرسال خطوات الربط عبر واتساب', 'Send onboarding steps via WhatsApp'],
  no_phone: [
    'لا يوجد لهذا المشترك رقم جوال سعودي صالح، فلا يمكن إنشاء رابط واتساب.',
    'This subscriber has no valid Saudi mobile number — a WhatsApp link cannot be created.',
  ],

  generate: ['أدخل البيانات وولّد CSR', 'Enter the data & generate the CSR'],
  organization: ['اسم المنشأة كما في الشهادة', 'Organization name as on the certificate'],
  trade_name: ['الاسم التجاري الرسمي', 'Official trade name'],
  vat: ['الرقم الضريبي (15 خانة)', 'VAT number (15 digits)'],
  vat_unusual: [
    'تنبيه: يبدأ الرقم الضريبي السعودي عادة بالرقم 3 وينتهي به.',
    'Note: a Saudi VAT number normally starts and ends with the digit 3.',
  ],
  vat_invalid: ['الرقم الضريبي يجب أن يكون 15 رقماً', 'The VAT number must be exactly 15 digits'],
  category: ['النشاط التجاري', 'Business category'],
  address: ['العنوان الوطني المسجّل', 'Registered National Address'],
  invoice_type: ['أنواع الفواتير', 'Invoice types'],
  environment: ['البيئة', 'Environment'],
  replace_ack: [
    'أفهم أن توليد CSR جديد ينشئ مفتاحاً جديداً ويحل محل الاعتماد الحالي.',
    'I understand a new CSR creates a new key and replaces the current accreditation.',
  ],
  generated: ['وُلّد CSR وحُفظ المفتاح الخاص في الخزنة', 'CSR generated and the private key sealed in the vault'],

  pass_on: ['انسخ CSR وأرسله للعميل', 'Copy the CSR and send it to the client'],
  copy: ['نسخ CSR', 'Copy CSR'],
  no_csr: ['لم يُولَّد CSR بعد — أكمل الخطوة 2.', 'No CSR generated yet — complete step 2.'],

  enter_code: ['أدخل رمز التفعيل', 'Enter the activation code'],
  code: ['رمز التفعيل المؤقت (OTP — 6 أرقام)', 'Temporary activation code (OTP — 6 digits)'],
  code_invalid: ['يجب أن يكون الرمز 6 أرقام', 'The OTP must be 6 digits'],

  connect: ['التفعيل والربط الآلي', 'Activate & integrate automatically'],
  connect_note: [
    'يرسل الخادم بنفسه طلب الشهادة المحفوظ مع الرمز إلى خوادم الهيئة. يلزم رمز ساري المفعول.',
    "The server submits the stored CSR with the OTP to ZATCA's servers itself. A valid OTP is required.",
  ],
  activate: ['تفعيل الربط الآلي الفوري', 'Activate instant automatic integration'],
  need_csr: ['ولّد CSR أولاً.', 'Generate a CSR first.'],
  activated: ['تم التفعيل — حالة المشترك: ZATCA ACTIVE', 'Activated — subscriber status: ZATCA ACTIVE'],

  by_hand: ['تسجيل الحالة يدوياً', 'Record the status by hand'],
  by_hand_note: [
    'هنا تُسجَّل حالة الربط يدوياً للمتابعة فقط؛ لا يُنشأ مفتاح ولا تُفعَّل شهادة.',
    'This records the onboarding status by hand, for tracking only: no key is made and no certificate activated.',
  ],
  vat_number: ['الرقم الضريبي', 'VAT number'],
  cr_number: ['رقم السجل التجاري', 'CR number'],
  status: ['حالة الربط', 'Onboarding status'],
})

/**
 * Keyed by the column's type, so a value added to the schema fails to compile until it has a name
 * here. The quotes around '0100' are needed: a bare 0100 would be an old octal literal, which
 * modules forbid, while 1100 and 1000 turn into the texts '1100' and '1000' by themselves. Written
 * order doesn't decide the order of enumeration: whole-number keys come first, ascending, so the
 * keys run 1000, 1100, '0100'.
 */
export const INVOICE_TYPES: Record<NonNullable<TenantCompany['zatca_invoice_type']>, Required<Bilingual>> = {
  1100: { ar: 'قياسية ومبسّطة (1100)', en: 'Standard & simplified (1100)' },
  1000: { ar: 'قياسية فقط (1000)', en: 'Standard only (1000)' },
  '0100': { ar: 'مبسّطة فقط (0100)', en: 'Simplified only (0100)' },
}

/**
 * The names are the same in both languages, yet both are given because Required<Bilingual> allows
 * no gap. CsrForm and ZatcaStatusForm share this table, and both start from 'sandbox' when the
 * company has no environment yet, so that key has to stay. As with the invoice types, each value
 * that the schema allows must have an entry.
 */
export const ENVIRONMENTS: Record<NonNullable<TenantCompany['zatca_environment']>, Required<Bilingual>> = {
  sandbox: { ar: 'Sandbox', en: 'Sandbox' },
  simulation: { ar: 'Simulation', en: 'Simulation' },
  production: { ar: 'Production', en: 'Production' },
}

/** How the status is called where it is noted by hand. */
export const NOTED_STATUSES: Record<NonNullable<TenantCompany['zatca_status']>, Required<Bilingual>> = {
  not_started: { ar: 'لم يبدأ', en: 'Not started' },
  in_progress: { ar: 'قيد الإجراء خارجياً', en: 'In progress externally' },
  csid_active: { ar: 'مُعتمد (CSID نشط)', en: 'Activated (CSID live)' },
}

/** Read out to clients, so in both languages. */
export const ZATCA_STEP_HELP: Required<Bilingual>[] = [
  {
    ar: 'احصل من العميل أولاً على رمز التفعيل المؤقت (OTP) المستخرَج من منصة فاتورة، بالإضافة إلى الرقم الضريبي (15 خانة) والاسم التجاري الرسمي والعنوان الوطني المسجل.',
    en: 'First get from the client the temporary activation code (OTP) issued from the Fatoora platform, plus the 15-digit VAT number, the official trade name and the registered National Address.',
  },
  {
    ar: 'أدخل البيانات الضريبية للعميل في الحقول المخصصة، ثم اضغط على زر Generate CSR. سيقوم سيرفر Supabase الآمن فوراً بتوليد المفتاح الخاص (Private Key) وعزله داخل الخزنة المشفرة المحمية بالسيرفر، ويُخرج لك في الشاشة فقط كود طلب الشهادة العام (CSR).',
    en: "Enter the client's tax data in the dedicated fields, then press Generate CSR. The secure Supabase server immediately generates the Private Key and seals it inside the encrypted, server-protected vault, and shows you on screen only the public certificate signing request (CSR).",
  },
  {
    ar: 'قم بنسخ كود الـ CSR العام والآمن الظاهر أمامك، وأرسله للعميل ليقوم برفعه وتمريره داخل حسابه في منصة فاتورة التابعة لهيئة الزكاة لطلب الاعتماد والشهادة الرقمية المعتمدة.',
    en: "Copy the public, safe CSR shown to you and send it to the client so they can submit it inside their account on ZATCA's Fatoora platform to request accreditation and the approved digital certificate.",
  },
  {
    ar: 'أدخل رمز التفعيل المؤقت (OTP) الذي أصدره العميل من منصة فاتورة. يصلح الرمز نحو ساعة ولطلب واحد فقط.',
    en: 'Enter the temporary activation code (OTP) that the client issued on the Fatoora platform. It is good for about an hour, and for one request.',
  },
  {
    ar: 'اضغط على زر تفعيل الربط الآلي الفوري. يرسل الخادم الطلب مع الرمز إلى الهيئة، ويربط الشهادة بمفتاحها السري داخل الخزنة المشفرة، وتصبح حالة المشترك ZATCA ACTIVE.',
    en: 'Press the instant automatic integration button. The server sends the request with the code to ZATCA, binds the certificate to its secret key inside the encrypted vault, and the subscriber’s status becomes ZATCA ACTIVE.',
  },
]
