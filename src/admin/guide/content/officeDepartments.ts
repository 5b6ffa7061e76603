import type { GuideDepartment } from '../catalogue'

/** What the whole company shares. */
export const OFFICE_DEPARTMENTS: GuideDepartment[] = [
  {
    id: 'hub',
    icon: '🏠',
    entry: 'hub',
    links: ['requests'],
    title: { ar: 'الرئيسية والطلبات والتواصل', en: 'Home, requests & collaboration' },
    about: {
      ar: 'من هنا يبدأ يومك: أهم أرقام المنشأة، وطلباتك وأين وصل كل منها.',
      en: 'Where your day begins: the company’s main figures, and your requests with where each of them stands.',
    },
    steps: [
      {
        ar: 'افتح «الرئيسية» كل صباح لترى مبيعات الشهر ومصروفاته وما ينتظر قرارك.',
        en: 'Open “Home” every morning for this month’s sales and expenses, and what waits for your decision.',
      },
      {
        ar: 'اضغط «طلب جديد» (+) أعلى الصفحة لتطلب إجازة أو شراء أو غيرهما.',
        en: 'Press “New request” (+) at the top of the page for leave, a purchase or anything else.',
      },
      {
        ar: 'تابع في «طلباتي» من وافق ومن لم يوافق بعد.',
        en: 'See in “My requests” who approved, and who is still to.',
      },
    ],
    tips: [
      {
        ar: 'لا تعرف أين تجد شيئاً؟ اضغط ⚡ أعلى الصفحة واكتب ما تريد.',
        en: 'Not sure where something is? Press ⚡ at the top of the page, and type what you want.',
      },
    ],
  },
  {
    id: 'assets',
    icon: '🏢',
    entry: 'fixed_assets',
    links: ['fixed_assets'],
    title: { ar: 'الأصول والصيانة', en: 'Assets & Maintenance' },
    about: {
      ar: 'ما تملكه المنشأة من معدات ومركبات وأجهزة، وقيمته اليوم، وصيانته.',
      en: 'The equipment, vehicles and devices that your company owns, what they are worth today, and their maintenance.',
    },
    steps: [
      {
        ar: 'اضغط «إضافة أصل ثابت»، واكتب تكلفته وعمره، أو اختره من فاتورة شرائه، فيُسجَّل إهلاكه كل شهر تلقائياً.',
        en: 'Press “Add a fixed asset”, and enter its cost and life, or choose it from its purchase bill: its depreciation is then recorded every month by itself.',
      },
      {
        ar: 'تعطّل شيء؟ أرسل طلب صيانة، وتابعه حتى يُصلَح.',
        en: 'Something broke? Send a maintenance request, and follow it until it is mended.',
      },
    ],
    tips: [
      {
        ar: 'بعت أحد الأصول أو تلف؟ اضغط «استبعاد» في سطره، فيتوقف إهلاكه.',
        en: 'Sold or lost an asset? Press “Dispose” beside it: its depreciation stops.',
      },
    ],
  },
  {
    id: 'reports',
    icon: '📈',
    entry: 'reports',
    links: ['reports'],
    title: { ar: 'التقارير وذكاء الأعمال', en: 'Reports & Business Intelligence' },
    about: {
      ar: 'هل ربحت هذا الشهر؟ كم الضريبة المستحقة؟ ماذا بقي في المخزون؟ الجواب في تقرير جاهز، من مستنداتك نفسها.',
      en: 'Did you earn money this month? How much VAT is due? What is left in stock? The answers are ready, from your own documents.',
    },
    steps: [
      {
        ar: 'اختر التقرير، ثم الفترة.',
        en: 'Choose the report, then the period.',
      },
      {
        ar: 'اطبعه، أو صدّره إلى Excel لمحاسبك.',
        en: 'Print it, or take it to Excel for your accountant.',
      },
    ],
    tips: [
      {
        ar: 'راجع «الإقرار الضريبي (VAT)» قبل موعد تقديمه بأيام، فيبقى لديك وقت لإدخال ما نقص من الفواتير.',
        en: 'Look at the “VAT return” some days before it is due: there is still time for missing bills.',
      },
    ],
  },
  {
    id: 'settings',
    icon: '🛠️',
    entry: 'settings',
    links: ['settings'],
    title: { ar: 'الإعدادات العامة', en: 'General Settings' },
    about: {
      ar: 'بيانات منشأتك وفروعها ومستودعاتها، وشكل كل فاتورة تطبعها، والنسخة الاحتياطية من بياناتك.',
      en: 'Your company’s details, branches and warehouses, how your invoices are printed, and the backup of your data.',
    },
    steps: [
      {
        ar: 'اكتب اسم المنشأة ورقمها الضريبي وعنوانها، وارفع الشعار، ثم اضغط «حفظ الإعدادات».',
        en: 'Enter the company’s name, VAT number and address, upload the logo, and press “Save settings”.',
      },
      {
        ar: 'أضف فروعك ومستودعاتك من «الهيكل التنظيمي: الفروع والمستودعات».',
        en: 'Add your branches and warehouses in “Organization: branches & warehouses”.',
      },
      {
        ar: 'اختر من «قوالب الطباعة» ما يناسب طابعتك.',
        en: 'Choose what suits your printer in “Print layouts”.',
      },
      {
        ar: 'بعد مراجعة كل شهر، أقفله من «قفل الفترة المحاسبية» فلا يتغيّر فيه شيء.',
        en: 'Once a month is checked, close it in “Accounting period lock”: nothing in it changes any more.',
      },
      {
        ar: 'تغيّر شيء ولا تعرف من غيّره؟ ابحث في «سجل تدقيق الشركة».',
        en: 'Something changed, and you wonder by whom? Look in the “Company audit log”.',
      },
    ],
    tips: [
      {
        ar: 'نزّل نسخة احتياطية كل شهر، واحفظها خارج هذا الجهاز.',
        en: 'Download a backup every month, and keep it outside this computer.',
      },
    ],
  },
]
