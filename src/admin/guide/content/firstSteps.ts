/*
 * Fixed guide text in Arabic and English: a numbered path through setting up the system, then
 * common questions with their answers. No logic runs here, so each entry has to carry both
 * languages and say the same in each. The step numbers are typed into the titles, so moving or
 * inserting a step means renumbering the later ones in both languages. Names in «…» or “…” are
 * quoted from the screens, and names.test.tsx looks each one up in the app's own texts. Renaming a
 * button or page there therefore means changing the step texts and answers here too.
 */
import type { GuideText } from '../catalogue'

/** The way from an empty system to daily work, in its order. */
export const GUIDE_QUICK_START: { title: GuideText; text: GuideText }[] = [
  {
    title: { ar: '1. بيانات منشأتك', en: '1. Your company' },
    text: {
      ar: 'اكتب في «الإعدادات» اسم المنشأة ورقمها الضريبي وارفع شعارها، فتظهر على كل فاتورة.',
      en: 'Enter the company’s name and VAT number in “Settings”, and upload the logo: all three appear on every invoice.',
    },
  },
  {
    title: { ar: '2. الفروع والمستخدمون', en: '2. Branches and users' },
    text: {
      ar: 'أضف فروعك من «الإعدادات»، ثم اختر لكل مستخدم من «الموارد البشرية» الشاشات التي يحتاجها. لا أدوار ثابتة تقيّدك.',
      en: 'Add your branches in “Settings”, then give each user just the screens they need in “Human Resources”: there are no fixed roles.',
    },
  },
  {
    title: { ar: '3. بياناتك الأساسية', en: '3. Your records' },
    text: {
      ar: 'أضف العملاء والموردين والأصناف والموظفين، كلاً في إدارته، وابدأ بما تحتاجه اليوم.',
      en: 'Add customers, suppliers, items and employees, each in their department, beginning with what you need today.',
    },
  },
  {
    title: { ar: '4. عملك اليومي', en: '4. Your daily work' },
    text: {
      ar: 'أصدر العروض والفواتير، وسجّل المشتريات والمصروفات في يومها، أما القيود المحاسبية فتُسجَّل تلقائياً.',
      en: 'Issue quotes and invoices, and record purchases and expenses on their day; the journal entries make themselves.',
    },
  },
  {
    title: { ar: '5. أرقامك', en: '5. Your figures' },
    text: {
      ar: 'افتح «لوحة المؤشرات المالية» كل أسبوع، و«الأرباح والخسائر» و«مركز التقارير» كل شهر، وصدّر ما تريده إلى Excel.',
      en: 'Open the “Financial Dashboard” every week, “Profit & Loss” and the “Reports Center” every month, and take what you need to Excel.',
    },
  },
  {
    title: { ar: '6. شكل مطبوعاتك', en: '6. Your printouts' },
    text: {
      ar: 'اختر من «قوالب الطباعة» في «الإعدادات» ما يناسب طابعتك: A4 أو A5 أو حراري 80 أو 58 مم.',
      en: 'Choose what suits your printer in “Print layouts” under “Settings”: A4, A5, or thermal 80 or 58 mm.',
    },
  },
  {
    title: { ar: '7. حماية بياناتك', en: '7. Your data, safe' },
    text: {
      ar: 'نزّل نسخة احتياطية كل شهر، وأقفل الشهر بعد مراجعته فلا يتغيّر فيه شيء.',
      en: 'Download a backup every month, and lock each month once it is checked so that nothing in it changes.',
    },
  },
]

/**
 * Questions stand alone and carry no numbers, so unlike the quick start they can be reordered
 * without touching their text. In an answer, keep «…» and “…” for words that a screen shows
 * exactly, such as «الرواتب والأجور» and “Salaries & Wages”: a phrase quoted merely for emphasis
 * would be looked up as a screen name and fail the test. The test reads the quoted names alone.
 * What an answer says about behaviour, for example that an issued invoice is never deleted or that
 * offline sales are sent once each, has to be compared with the feature by hand when that feature
 * changes.
 */
export const GUIDE_FAQ: { q: GuideText; a: GuideText }[] = [
  {
    q: { ar: 'كيف تبدأ دفاتري هنا؟', en: 'How do my books begin here?' },
    a: {
      ar: 'سجّل في «الأرصدة الافتتاحية»، تحت «قيود اليومية (قيد مزدوج)»، ما كانت تملكه المنشأة وما عليها يوم بدأت. وتسأل الأداة عن الديون القديمة باسم كل عميل ومورد، فتُسدَّد بعدها كأي فاتورة.',
      en: 'Enter in “Opening balances”, under “Journal (double-entry)”, what the company owned and owed on the day it began. Old debts are asked for by customer and supplier, and are paid like any invoice from then on.',
    },
  },
  {
    q: { ar: 'كيف أصرف الرواتب؟', en: 'How do I pay wages?' },
    a: {
      ar: 'اعتمد الشهر في «مسيّر الرواتب»، فتصير رواتبه واشتراكات تأميناته مستحقة. وما تدفعه بعدها بسند أو مصروف أو من كشف البنك في بند «الرواتب والأجور» أو «التأمينات الاجتماعية» يسدّدها، ولا يُحسب مصروفاً مرة ثانية. وإن لم يكن المبلغ باسم موظف سألك النموذج لمن هذه الرواتب.',
      en: 'Approve the month in “Payroll run”: its wages and insurance contributions are owed from then on. What you pay by voucher, expense or bank line as “Salaries & Wages” or “Social insurance (GOSI)” settles them, and is no second cost. Where no employee is named, the form asks whose wages they are.',
    },
  },
  {
    q: { ar: 'أصدرت فاتورة وفيها خطأ. كيف أصحّحها؟', en: 'I issued an invoice with a mistake. How do I correct it?' },
    a: {
      ar: 'الفاتورة الصادرة لا تُحذف. افتحها واضغط «إجراء تعديل محاسبي / إرجاع»، ثم أصدر إشعاراً دائناً إن كان المبلغ أكبر مما يجب، أو مديناً إن كان أقل. وإن أعاد العميل بضاعة فسجّلها في «مرتجعات المبيعات».',
      en: 'An issued invoice is never deleted. Open it and press “Issue Note”, then issue a credit note if it is too high, or a debit note if it is too low. Goods that come back are recorded in “Sales returns”.',
    },
  },
  {
    q: { ar: 'ما معنى القفل بجانب الخدمة؟', en: 'What does the lock beside a service mean?' },
    a: {
      ar: 'أنها خارج صلاحياتك. اطلبها من مدير النظام في منشأتك، أو من تبويب «طلب خدمة».',
      en: 'It is outside your permissions. Ask your company’s system administrator, or use the tab “Request a service”.',
    },
  },
  {
    q: { ar: 'كيف أحتفظ بنسخة من بياناتي؟', en: 'How do I keep a copy of my data?' },
    a: {
      ar: 'نزّلها كاملة في ملف Excel من «النسخ الاحتياطي» في «الإعدادات»، واحفظها خارج هذا الجهاز.',
      en: 'Download all of it as one Excel file from “Backup” in “Settings”, and keep it outside this computer.',
    },
  },
  {
    q: { ar: 'هل يناسب النظام نشاطي؟', en: 'Does the system suit my business?' },
    a: {
      ar: 'المبيعات والمشتريات والمخزون والمالية تناسب كل نشاط. ولأنشطة مثل المطاعم والعيادات والمقاولات والعقارات إدارات خاصة، يبيّن هذا الدليل ما هو متاح منها الآن. وما لا تجده اطلبه من تبويب «طلب خدمة».',
      en: 'Sales, purchasing, stock and finance suit every business. Restaurants, clinics, contractors, landlords and others have departments of their own; this guide shows which are open now. Ask for what you miss in the tab “Request a service”.',
    },
  },
  {
    q: { ar: 'كيف أغيّر شكل الفاتورة المطبوعة؟', en: 'How do I change how invoices are printed?' },
    a: {
      ar: 'اختر القالب بجانب زر الطباعة في الفاتورة، فيتذكره جهازك. والقالب الافتراضي لكل مستند تختاره من «قوالب الطباعة» في «الإعدادات». القوالب الحرارية للفواتير المبسطة فقط.',
      en: 'Choose the layout beside the print button of an invoice: your device remembers it. The usual layout of each document is chosen in “Print layouts” under “Settings”. Thermal layouts are for simplified invoices only.',
    },
  },
  {
    q: { ar: 'هل أستطيع البيع إذا انقطع الإنترنت؟', en: 'Can I sell while the internet is down?' },
    a: {
      ar: 'نعم، من صفحة «دون اتصال» في «نقطة البيع». تبقى المبيعات على الجهاز، وتُرسل تلقائياً دون تكرار حين يعود الاتصال. لكن افتح الصفحة مرة والإنترنت متوفر، لتعمل بعدها بدونه.',
      en: 'Yes, with the “Offline till” of the “Point of sale”. Sales stay on the device and are sent once the connection returns, each of them once. Open the page one time while you are online, so that it works without.',
    },
  },
  {
    q: { ar: 'كيف يصل الحضور من جهاز البصمة؟', en: 'How does attendance come in from a fingerprint device?' },
    a: {
      ar: 'سجّل الجهاز في النظام، واستورد ملف البصمات منه، واربط أرقامه بموظفيك، ثم راجع النتيجة وأكّدها.',
      en: 'Register the device, import its punch file, link its numbers to your employees, then review the result and confirm it.',
    },
  },
  {
    q: { ar: 'ماذا ترى الشركة القابضة إذا ارتبطنا بها؟', en: 'What does a holding company see once we are linked?' },
    a: {
      ar: 'نسخة محدودة من بيانات أصحاب المصلحة، للاطلاع فقط، دون هوياتهم ولا حساباتهم البنكية. تطلب القابضة الربط، ويتحقق منه مشغّل النظام، ولا يتم إلا بموافقة الشريك الرئيسي لديكم. ويمكن إيقافه في أي وقت.',
      en: 'A limited, read-only copy of your stakeholders’ data, without identities or bank accounts. The holding asks for the link, the operator verifies it, and your main partner has to approve it. It can be suspended at any time.',
    },
  },
]
