import type { GuideDepartment } from '../catalogue'

/** What only companies of one industry work with. */
export const INDUSTRY_DEPARTMENTS: GuideDepartment[] = [
  {
    id: 'manufacturing',
    icon: '🏭',
    entry: 'manufacturing',
    links: ['manufacturing'],
    title: { ar: 'التصنيع', en: 'Manufacturing' },
    about: {
      ar: 'ما تصنعه، ومن أي مواد، وكم كلّفك فعلاً.',
      en: 'What you make, of what, and what it really cost you.',
    },
    steps: [
      {
        ar: 'عرّف مراكز العمل وتكلفة الساعة في كل منها.',
        en: 'Enter your work centres and what an hour costs in each.',
      },
      {
        ar: 'اكتب لكل منتج قائمة مواده، وفعّلها.',
        en: 'Write the bill of materials of each product, and activate it.',
      },
      {
        ar: 'أنشئ أمر إنتاج: تخرج المواد من المخزون عند بدئه، ويدخل المنتج عند إنهائه.',
        en: 'Create a production order: materials leave the stock when it starts, the product enters when it ends.',
      },
    ],
    tips: [
      {
        ar: 'اكتب التالف عند إنهاء الأمر، فتظهر تكلفة الوحدة الحقيقية.',
        en: 'Enter the scrap when you finish an order: it shows the true cost of a unit.',
      },
    ],
  },
  {
    id: 'restaurant',
    icon: '🍽️',
    entry: 'restaurant',
    links: ['restaurant'],
    title: { ar: 'المطاعم والكافيهات', en: 'Restaurants & cafés' },
    about: {
      ar: 'قائمة الطعام ووصفاتها والطاولات والطلبات، وكل طبق يُباع تُخصم مكوّناته من المخزون.',
      en: 'The menu with its recipes, tables and orders. Each dish that is sold takes its ingredients from the stock.',
    },
    steps: [
      {
        ar: 'أضف أطباقك، واكتب وصفة كل منها من أصناف المخزون.',
        en: 'Add your dishes, each with its recipe of stock items.',
      },
      {
        ar: 'أضف طاولاتك وعدد مقاعدها.',
        en: 'Add your tables and their seats.',
      },
      {
        ar: 'افتح الطلب لطاولة أو سفري، وحصّله عند الانتهاء.',
        en: 'Open an order for a table or takeaway, and take the payment at the end.',
      },
    ],
    tips: [
      {
        ar: 'هذا الطلب ليس فاتورة ضريبية. إن احتاجها الزبون فأصدرها من نقطة البيع.',
        en: 'These orders are no tax invoices. Issue one at the point of sale for guests who need it.',
      },
    ],
  },
  {
    id: 'contracting',
    icon: '🏗️',
    entry: 'contracting',
    links: ['contracting'],
    title: { ar: 'المقاولات', en: 'Contracting' },
    about: {
      ar: 'عقد كل مشروع ببنوده وكمياته، وما نُفّذ منه، وما احتُجز من مستحقاتك.',
      en: 'The contract of each project with its items and quantities, what is done, and what was held back from your pay.',
    },
    steps: [
      {
        ar: 'اختر المشروع، واكتب بنود عقده في جدول الكميات.',
        en: 'Choose the project, and enter the items of its contract in the bill of quantities.',
      },
      {
        ar: 'أنشئ مستخلصاً بما نُفّذ من كل بند في الفترة.',
        en: 'Create a certificate of what was done of each item in a period.',
      },
      {
        ar: 'اعتمد المستخلص، وسجّل دفعه حين يصلك.',
        en: 'Approve the certificate, and record when it is paid.',
      },
    ],
    tips: [
      {
        ar: 'لا يقبل المستخلص كمية أكبر من العقد. إن زاد العمل فأضف له بنداً في جدول الكميات أولاً.',
        en: 'No certificate takes more than the contract holds. If the work grew, add an item for it to the bill of quantities first.',
      },
    ],
  },
  {
    id: 'clinic',
    icon: '🩺',
    entry: 'clinic',
    links: ['clinic'],
    title: { ar: 'العيادات والمراكز الطبية', en: 'Clinics & medical centres' },
    about: {
      ar: 'المواعيد والمرضى والأطباء وأسعار الخدمات. بيانات إدارية فقط، دون تشخيص ولا وصفات.',
      en: 'Appointments, patients, doctors and prices. Administrative data only: no diagnoses, no prescriptions.',
    },
    steps: [
      {
        ar: 'أضف الأطباء، ثم الخدمات وأسعارها.',
        en: 'Add the doctors, then the services and their prices.',
      },
      {
        ar: 'سجّل المريض مرة واحدة، واحجز له موعداً مع طبيبه.',
        en: 'Register each patient once, and book them with their doctor.',
      },
      {
        ar: 'أكّد وصوله يوم الموعد، وسجّل ما دفعه بعد الزيارة.',
        en: 'Confirm on the day that they came, and record what they paid after the visit.',
      },
    ],
    tips: [
      {
        ar: 'حساب الزيارة ليس فاتورة ضريبية. إن احتاجها المريض فأصدرها من المبيعات.',
        en: 'The bill of a visit is no tax invoice. Issue one in Sales for patients who need it.',
      },
    ],
  },
  {
    id: 'ecom',
    icon: '🛒',
    entry: 'ecom',
    links: ['ecom', 'ecom_fin'],
    title: { ar: 'التجارة الإلكترونية', en: 'E-commerce' },
    about: {
      ar: 'متجرك الإلكتروني موصول بمخزونك: المنتجات وأسعارها والطلبات وما تحوّله لك بوابات الدفع.',
      en: 'Your online store, linked to your stock: products, prices, orders and what payment providers transfer to you.',
    },
    steps: [
      {
        ar: 'أضف متجرك، واربطه بالنظام خطوة بخطوة مع دليل الربط.',
        en: 'Add your store, and link it step by step with the connection guide.',
      },
      {
        ar: 'اختر من مخزونك ما يُعرض في المتجر.',
        en: 'Choose what the store offers from your stock.',
      },
      {
        ar: 'راجع الطلبات الواردة، واقبلها، وتابعها حتى التسليم.',
        en: 'Look through the incoming orders, accept them, and follow them until they are delivered.',
      },
    ],
    tips: [
      {
        ar: 'مفتاح الربط يظهر مرة واحدة. انسخه فوراً، ولا ترسله إلا لمن يبرمج متجرك.',
        en: 'The store’s key is shown once. Copy it at once, and give it only to whoever builds your store.',
      },
    ],
  },
  {
    id: 'realestate',
    icon: '🏠',
    entry: 'realestate',
    links: ['realestate'],
    title: { ar: 'العقارات والإيجارات', en: 'Real estate & rentals' },
    about: {
      ar: 'عقاراتك ووحداتها ومن يستأجرها، وعقود الإيجار وأقساطها وما تأخر منها.',
      en: 'Your properties, their units and renters, the leases with their instalments, and what is late.',
    },
    steps: [
      {
        ar: 'أضف العقار ووحداته، ثم المستأجر.',
        en: 'Add the property and its units, then the renter.',
      },
      {
        ar: 'أنشئ عقد الإيجار، فتُجدول أقساطه تلقائياً.',
        en: 'Create the lease: the dates of its instalments are written by themselves.',
      },
      {
        ar: 'سجّل كل ما تقبضه، وتابع الأقساط المتأخرة.',
        en: 'Record what you collect, and follow what is late.',
      },
    ],
    tips: [
      {
        ar: 'ضريبة القيمة المضافة على العقود التجارية فقط، لا السكنية.',
        en: 'VAT applies to commercial leases only, not to homes.',
      },
    ],
  },
]
