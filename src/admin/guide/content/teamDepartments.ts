import type { GuideDepartment } from '../catalogue'

/** People, projects, branches and partners. */
export const TEAM_DEPARTMENTS: GuideDepartment[] = [
  {
    id: 'hr',
    icon: '👥',
    entry: 'hr',
    links: ['hr'],
    title: { ar: 'الموارد البشرية', en: 'Human Resources' },
    about: {
      ar: 'ملف كل موظف وحضوره وإجازته وراتبه وعقده، من يوم التوظيف إلى نهاية الخدمة.',
      en: 'Each employee’s file, attendance, leave, pay and contract, from the first day to the last.',
    },
    steps: [
      {
        ar: 'أضف كل موظف ببياناته وراتبه وبدلاته.',
        en: 'Add each employee with their details, salary and allowances.',
      },
      {
        ar: 'امنح من يعمل على النظام حساب دخول، وحدّد له الشاشات التي يحتاجها.',
        en: 'Give those who work with the system a login, and choose the screens they need.',
      },
      {
        ar: 'حدّد أوقات الدوام والورديات.',
        en: 'Set the working hours and shifts.',
      },
      {
        ar: 'سجّل الحضور كل يوم، أو استورده من جهاز البصمة.',
        en: 'Record attendance every day, or import it from the fingerprint device.',
      },
      {
        ar: 'راجع طلبات الإجازات والسلف ووافق عليها.',
        en: 'Review requests for leave and advances, and approve them.',
      },
      {
        ar: 'في آخر الشهر راجع الرواتب واعتمدها.',
        en: 'At the end of the month, check the payroll and approve it.',
      },
      {
        ar: 'اطبع قسائم الرواتب، وجهّز ملف التحويل للبنك.',
        en: 'Print the payslips, and prepare the transfer file for the bank.',
      },
    ],
    tips: [
      {
        ar: 'صحّح الحضور قبل اعتماد الرواتب، فبعده تُقفل الأيام التي احتسبها المسيّر، وما بقي من الشهر يحتسبه المسيّر التالي.',
        en: 'Correct attendance before you approve the payroll: the days that it counts are closed after that, and the rest of the month counts in the next run.',
      },
      {
        ar: 'اكتب تاريخ انتهاء الإقامة والهوية لكل موظف، فينبّهك النظام قبله.',
        en: 'Enter when each residence permit and ID expires: you are warned in time.',
      },
    ],
  },
  {
    id: 'projects',
    icon: '🏗️',
    entry: 'projects',
    links: ['projects', 'marketing'],
    title: { ar: 'إدارة المشاريع والمقاولات', en: 'Projects & Contracting' },
    about: {
      ar: 'كل مشروع بميزانيته ومهامه وما صُرف عليه فعلاً، ومعه الحملات التسويقية وما عادت به.',
      en: 'Each project with its budget, tasks and real cost, and your marketing campaigns with what they brought.',
    },
    steps: [
      {
        ar: 'أنشئ المشروع باسمه وميزانيته وتاريخي بدايته ونهايته.',
        en: 'Create the project with its name, budget, start and end.',
      },
      {
        ar: 'اربطه بمركز تكلفة، فتُحسب عليه مصروفاته ورواتب فريقه.',
        en: 'Link it to a cost centre: its expenses and the pay of its team are then counted.',
      },
      {
        ar: 'قسّمه إلى مهام، ولكل مهمة مسؤول وموعد.',
        en: 'Divide it into tasks, each with somebody in charge and a date.',
      },
      {
        ar: 'حدّث المهام كلما أُنجز شيء منها.',
        en: 'Update the tasks as the work goes on.',
      },
      {
        ar: 'راجع محفظة المشاريع كل أسبوع لترى ما تأخر وما تجاوز ميزانيته.',
        en: 'Look at the portfolio every week for what is late or over budget.',
      },
    ],
    tips: [
      {
        ar: 'اختر مركز تكلفة المشروع في كل مصروف يخصه، وإلا ظهر ربحه أكبر من حقيقته.',
        en: 'Choose the project’s cost centre on each of its expenses. Without that it looks more profitable than it is.',
      },
    ],
  },
  {
    id: 'pos',
    icon: '🧾',
    entry: 'pos',
    links: ['pos', 'branches'],
    title: { ar: 'نقاط البيع المتعددة والفروع', en: 'Multiple registers & branches' },
    about: {
      ar: 'لكل فرع نقاط بيعه: من يبيع على كل نقطة، وما دخل الدرج، وما وصل إلى البنك.',
      en: 'Each branch with its registers: who sells where, what went into the drawer, and what reached the bank.',
    },
    steps: [
      {
        ar: 'أضف فروعك ومستودعاتك من «الإعدادات».',
        en: 'Add your branches and warehouses in “Settings”.',
      },
      {
        ar: 'افتح «الإعداد» في إدارة نقاط البيع، وأنشئ نقطة بيع لكل كاشير.',
        en: 'Open “Setup” in POS management, and create a register for each counter.',
      },
      {
        ar: 'اختر من «الصلاحيات» من يبيع على كل نقطة.',
        en: 'Choose who may sell on each register in “Access”.',
      },
      {
        ar: 'يبدأ الكاشير ورديته من «نقطة البيع» في المبيعات، بعد أن يعدّ نقد الدرج.',
        en: 'Cashiers start their shift in “Point of sale” under Sales, after counting the drawer.',
      },
      {
        ar: 'في آخر الوردية يضغط «إغلاق الوردية» ويعدّ النقد، فيظهر الفرق إن وُجد.',
        en: 'At the end they press “Close shift” and count again: any difference shows.',
      },
      {
        ar: 'سجّل ما أودعته في البنك من «الإيداع البنكي»، فترى ما بقي على كل نقطة من نقد لم يُودع.',
        en: 'Record what you paid into the bank in “Bank deposits”: it shows the cash that each register still holds.',
      },
    ],
    tips: [
      {
        ar: 'افتح صفحة «دون اتصال» مرة والإنترنت متوفر، فيستمر البيع إن انقطع.',
        en: 'Open the “Offline till” once while you are online: you can then sell without internet.',
      },
      {
        ar: 'اطبع ملصقات الباركود من «الملصقات»، فيكفي أن تمسح الصنف عند بيعه.',
        en: 'Print barcode stickers in “Labels”: a scan is then all it takes to sell an item.',
      },
    ],
  },
  {
    id: 'stakeholders',
    icon: '🤝',
    entry: 'stakeholders',
    links: ['stakeholders'],
    title: { ar: 'إدارة أصحاب المصلحة', en: 'Stakeholder management' },
    about: {
      ar: 'الملاك والشركاء والمساهمون: نسبة كل منهم، وما دفعه وما سحبه، ونصيبه من الأرباح.',
      en: 'Owners, partners and shareholders: the share of each, what they paid in and took out, and their part of the profit.',
    },
    steps: [
      {
        ar: 'أضف كل شريك ونسبته.',
        en: 'Add each partner and their share.',
      },
      {
        ar: 'سجّل ما يدفعه الشركاء وما يسحبونه.',
        en: 'Record what partners pay in and take out.',
      },
      {
        ar: 'احسب ربح الفترة، وراجع نصيب كل شريك.',
        en: 'Work out the profit of a period, and check the part of each partner.',
      },
      {
        ar: 'أقفل الفترة، فتُضاف الأنصبة إلى حساباتهم.',
        en: 'Close the period: the parts are added to their accounts.',
      },
      {
        ar: 'احفظ عقودهم ومستنداتهم في مكانها.',
        en: 'Keep their contracts and documents in their place.',
      },
      {
        ar: 'اطبع لكل شريك كشف حسابه.',
        en: 'Print each partner’s statement.',
      },
    ],
    tips: [
      {
        ar: 'السحب الكبير لا يتم إلا بموافقة شخص ثانٍ.',
        en: 'A large withdrawal needs the approval of a second person.',
      },
    ],
  },
]
