import type { GuideDepartment } from '../catalogue'

/** What every company that buys and sells works with. */
export const TRADE_DEPARTMENTS: GuideDepartment[] = [
  {
    id: 'finance',
    icon: '📊',
    entry: 'journal',
    links: ['journal'],
    title: { ar: 'الإدارة المالية والتقارير', en: 'Finance & Accounting' },
    about: {
      ar: 'هنا تعرف أين مالك: الصندوق والبنوك والمصروفات والعُهد والشيكات والأصول والميزانيات. والمحاسبة تلقائية: قيد كل فاتورة أو مصروف يُسجَّل فوراً، فلا تُدخل الشيء مرتين.',
      en: 'Know where your money is: cash, banks, expenses, petty cash, cheques, assets and budgets. The accounting keeps itself: each invoice and expense makes its own entry, so nothing is written twice.',
    },
    steps: [
      {
        ar: 'أضف حسابات منشأتك البنكية من «فروع البنوك».',
        en: 'Add your company’s bank accounts in “Bank branches”.',
      },
      {
        ar: 'سجّل كل مصروف من «المصروفات» في يومه.',
        en: 'Record each expense in “Expenses” on the day it happens.',
      },
      {
        ar: 'افتح «الصندوق» لترى رصيدك النقدي والبنكي، وأصدر منه سندات القبض والصرف.',
        en: 'Open “Cashbox” to see what you have in cash and in the bank, and to issue receipt and payment vouchers.',
      },
      {
        ar: 'في آخر الشهر ارفع كشف البنك في «الربط البنكي»، فيطابقه النظام مع حركاتك.',
        en: 'At the end of the month, upload the bank’s statement in “Bank integration sync”: the system matches it with your records.',
      },
    ],
    tips: [
      {
        ar: 'وجدت خطأ في قيد آلي؟ صحّح المستند الذي أنشأه، لا القيد نفسه.',
        en: 'Found a mistake in an automatic entry? Correct the document that made it, not the entry.',
      },
    ],
  },
  {
    id: 'sales',
    icon: '🛍️',
    entry: 'sales',
    links: ['sales'],
    title: { ar: 'إدارة المبيعات', en: 'Sales' },
    about: {
      ar: 'كل عرض سعر وفاتورة ومرتجع، ونقطة البيع والأقساط وأهداف المندوبين: من أول سؤال إلى آخر دفعة.',
      en: 'Every quote, invoice and return, the point of sale, installments and sales targets: from the first question to the last payment.',
    },
    steps: [
      {
        ar: 'أضف ما تبيعه في «المخزون» مرة واحدة، فتختاره بعدها في كل فاتورة.',
        en: 'Add what you sell in “Inventory” once. Every invoice then offers it.',
      },
      {
        ar: 'اضغط «فاتورة جديدة»، واختر العميل والأصناف وطريقة الدفع، ثم احفظ واطبع.',
        en: 'Press “New invoice”, choose the customer, the items and how they pay, then save and print.',
      },
      {
        ar: 'للبيع السريع افتح «نقطة البيع»، وابدأ الوردية، وامسح باركود الأصناف.',
        en: 'For quick sales open “Point of sale”, start the shift and scan the items.',
      },
      {
        ar: 'أعاد العميل بضاعة؟ سجّلها في «مرتجعات المبيعات». بعد الموافقة أصدر إشعارها الدائن من هناك، فتعود إلى المخزون.',
        en: 'Goods came back? Record them in “Sales returns”. Once that is approved, issue the credit note there: they return to stock.',
      },
      {
        ar: 'تابع من «لوحة المبيعات» ما بعته وما لم يُدفع بعد.',
        en: 'Follow what you sold, and what isn’t paid yet, on the “Sales dashboard”.',
      },
    ],
    tips: [
      {
        ar: 'إذا دفع عميل ما عليه من بيع آجل، فافتح «أعمار الديون» واضغط «تسجيل دفعة».',
        en: 'When a customer pays for a sale on credit, open “Debt Aging” and press “Record payment”.',
      },
      {
        ar: 'عميلك مسجّل في ضريبة القيمة المضافة؟ اكتب رقمه الضريبي في بطاقته، فتصدر له فاتورة ضريبية بدل المبسطة.',
        en: 'Enter the VAT number of customers who have one: they get a full tax invoice instead of a simplified one.',
      },
    ],
  },
  {
    id: 'crm',
    icon: '🤝',
    entry: 'crm',
    links: ['crm'],
    title: { ar: 'إدارة العملاء (CRM)', en: 'Customers (CRM)' },
    about: {
      ar: 'كل ما يخص عملاءك في مكان واحد: بياناتهم، ومن قد يشتري قريباً، ومواعيد متابعتهم، وكشوف حساباتهم.',
      en: 'All about your customers in one place: their details, who may buy soon, when to call them, and their statements.',
    },
    steps: [
      {
        ar: 'أضف عملاءك من «العملاء والفرص»: اختر «العملاء» ثم «عميل جديد».',
        en: 'Add your customers in “Customers & deals”: choose “Customers”, then “New customer”.',
      },
      {
        ar: 'سأل أحدهم ولم يشترِ؟ سجّله في «العملاء المحتملون» وحدّد موعد الاتصال القادم.',
        en: 'Somebody asked but didn’t buy? Record them in “Leads” with the date of your next call.',
      },
      {
        ar: 'إذا سألك عميل عن حسابه، فاطبع له «كشف حساب عميل».',
        en: 'When a customer asks what they owe, print their “Customer statement”.',
      },
    ],
    tips: [
      {
        ar: 'حدّد من «ملف العميل 360» أقصى ما يشتريه كل عميل بالآجل، فلا يتجاوزه إلا باستثناء من المدير العام.',
        en: 'Set how much each customer may buy on credit in “Customer 360”: beyond that it takes the general manager.',
      },
    ],
  },
  {
    id: 'purchasing',
    icon: '🛒',
    entry: 'scm',
    links: ['scm'],
    title: { ar: 'إدارة المشتريات', en: 'Purchasing' },
    about: {
      ar: 'من الحاجة إلى السداد: طلبات الشراء وعروض الموردين وأوامر الشراء وفواتيرها وما عليك لكل مورد.',
      en: 'From the need to the payment: requisitions, suppliers’ quotes, purchase orders, their bills, and what you owe to whom.',
    },
    steps: [
      {
        ar: 'أضف مورديك من «دليل الموردين».',
        en: 'Add your suppliers in “Supplier directory”.',
      },
      {
        ar: 'أنشئ «أمر شراء جديد»، وانقله من مرحلة إلى أخرى بزر «التالي». عند الاستلام تدخل أصنافه المخزون.',
        en: 'Create a “New purchase order” and move it on with “Next”. When it is received, its goods enter the stock.',
      },
      {
        ar: 'بعد الاستلام تُفتح فاتورة المورد معبّأة من الأمر. لم تصلك بعد؟ سجّلها لاحقاً بزر «تحويل إلى فاتورة مشتريات» على الأمر نفسه.',
        en: 'The supplier’s bill then opens, filled in from the order. If you don’t have it yet, press “Convert to purchase invoice” on the order later.',
      },
      {
        ar: 'سدّد ما حلّ موعده من «مستحقات الموردين والسداد».',
        en: 'Pay what is due in “Supplier payables & payments”.',
      },
    ],
    tips: [
      {
        ar: 'اشتريت مباشرة دون أمر شراء؟ سجّل الفاتورة وحدها، فتدخل أصنافها المخزون وتُحدَّث تكلفتها.',
        en: 'Bought without an order? Record the bill alone: its goods enter the stock, and their cost is updated.',
      },
    ],
  },
  {
    id: 'scm',
    icon: '📦',
    entry: 'inventory',
    links: ['inventory', 'warehouses', 'logistics'],
    title: { ar: 'سلسلة الإمداد واللوجستيات', en: 'Supply Chain & Logistics' },
    about: {
      ar: 'كم لديك من كل صنف، وفي أي مستودع، ومتى تطلب المزيد، إضافةً إلى الجرد وتواريخ الصلاحية والشحنات.',
      en: 'How much you have of each item, in which warehouse, and when to order more, with stocktakes, expiry dates and shipments.',
    },
    steps: [
      {
        ar: 'افتح «المخزون» واضغط «صنف جديد»، واكتب سعره وكميته وحدّه الأدنى.',
        en: 'Open “Inventory”, press “New item”, and enter its price, quantity and minimum.',
      },
      {
        ar: 'لديك أكثر من مستودع؟ انقل البضاعة بينها من «المناقلات».',
        en: 'More than one warehouse? Move goods between them in “Transfers”.',
      },
      {
        ar: 'عُدّ ما على الرفوف من «الجرد الدوري»، ثم اعتمده فتُصحَّح الأرصدة.',
        en: 'Count what is on the shelves in “Stocktake”, then approve it: the stock is corrected.',
      },
      {
        ar: 'قبل أن تطلب بضاعة، راجع «إعادة الطلب» لترى ما وصل إلى حدّه الأدنى.',
        en: 'Before you order goods, look in “Reorder” for what has reached its minimum.',
      },
    ],
    tips: [
      {
        ar: 'تبيع ما تنتهي صلاحيته؟ اختر «دفعات وصلاحية» في بطاقة الصنف، وسجّل ما تستلمه في «الدفعات والصلاحية»، فترى ما اقترب انتهاؤه.',
        en: 'Do your goods expire? Choose “Lots & expiry” on the item, and record what you receive under the tab of that name: it shows what expires soon.',
      },
    ],
  },
]
