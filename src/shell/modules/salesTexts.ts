import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the frames of sales, customer relations and marketing say. */
export const salesHubText = moduleTexts({
  sales: ['المبيعات', 'Sales'],
  sales_sub: [
    'من الفرصة إلى التحصيل: العملاء وعروض الأسعار وأوامر البيع والفواتير والإشعارات والتقارير',
    'Lead to cash: customers, quotations, sales orders, invoices, notes and reports',
  ],
  crm: ['العملاء (CRM)', 'Customers (CRM)'],
  crm_sub: [
    'العملاء المحتملون والمتابعات والصفقات وملف العميل 360 وكشوف الحساب',
    'Leads, follow-ups, deals, customer 360 and statements',
  ],
  marketing: ['إدارة التسويق', 'Marketing'],
  marketing_sub: [
    'الحملات والإنفاق وعائد القنوات ومصادر العملاء',
    'Campaigns, spend, channel return and customer sources',
  ],

  over: ['نظرة عامة', 'Overview'],
  sell: ['البيع والفوترة', 'Selling & invoicing'],
  plan: ['الأهداف والتسعير', 'Targets & pricing'],
  rep: ['التقارير', 'Reports'],
  mkd: ['لوحة القيادة', 'Executive dashboard'],
  mks: ['الاستراتيجية والتخطيط', 'Strategy & planning'],
  mkt: ['الحملات والإعلانات', 'Campaigns & advertising'],
  mkb: ['العلامة والمحتوى', 'Brand & content'],
  mka: ['التحليل والعائد', 'Analysis & return'],

  new_invoice: ['فاتورة جديدة', 'New invoice'],
  new_quote: ['عرض سعر جديد', 'New quotation'],
  new_lead: ['عميل محتمل جديد', 'New lead'],
  open_campaigns: ['الحملات', 'Campaigns'],
})
