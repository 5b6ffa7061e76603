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
  marketing: ['التسويق', 'Marketing'],
  marketing_sub: [
    'الحملات والإنفاق وعائد القنوات ومصادر العملاء',
    'Campaigns, spend, channel return and customer sources',
  ],

  over: ['نظرة عامة', 'Overview'],
  sell: ['البيع والفوترة', 'Selling & invoicing'],
  plan: ['الأهداف والتسعير', 'Targets & pricing'],
  rep: ['التقارير', 'Reports'],
  cust: ['العملاء', 'Customers'],
  mkd: ['اللوحة التنفيذية', 'Executive dashboard'],
  mks: ['الاستراتيجية والتخطيط', 'Strategy & planning'],
  mkt: ['الحملات والإعلانات', 'Campaigns & advertising'],
  mkb: ['العلامة والمحتوى', 'Brand & content'],
  mka: ['التحليل والعائد', 'Analysis & return'],

  dashboard: ['لوحة المبيعات', 'Sales dashboard'],
  pos: ['نقطة البيع', 'Point of sale'],
  quotes: ['عروض الأسعار والعقود', 'Quotations & contracts'],
  orders: ['أوامر البيع والتسليم', 'Sales orders & deliveries'],
  invoices: ['الفواتير', 'Invoices'],
  notes: ['الإشعارات الدائنة والمدينة', 'Credit & debit notes'],
  sreturns: ['مرتجعات المبيعات', 'Sales returns'],
  recurring: ['الفواتير المتكررة', 'Recurring invoices'],
  installments: ['الأقساط', 'Installments'],
  targets: ['الأهداف والعمولة', 'Targets & commission'],
  commissions: ['كشوف العمولات', 'Commission statements'],
  prices: ['قوائم الأسعار', 'Price lists'],
  reports: ['تقارير المبيعات', 'Sales reports'],

  pipeline: ['العملاء والفرص', 'Customers & deals'],
  leads: ['العملاء المحتملون', 'Leads'],
  followups: ['المتابعات', 'Follow-ups'],
  c360: ['ملف العميل 360', 'Customer 360'],
  statement: ['كشف حساب عميل', 'Customer statement'],
  crminsights: ['تقارير CRM', 'CRM reports'],

  mkdash: ['لوحة التسويق', 'Marketing dashboard'],
  plans: ['الخطط والأهداف', 'Plans & objectives'],
  campaigns: ['الحملات والإنفاق', 'Campaigns & spend'],
  mkcal: ['التقويم', 'Calendar'],
  mkchan: ['القنوات', 'Channels'],
  mkcontent: ['تقويم المحتوى', 'Content calendar'],
  mkassets: ['المواد الإبداعية', 'Creative assets'],
  mkcreative: ['الطلبات الإبداعية', 'Creative requests'],
  sources: ['أداء القنوات ومصادر العملاء', 'Channel & source performance'],

  new_invoice: ['فاتورة جديدة', 'New invoice'],
  new_quote: ['عرض سعر جديد', 'New quotation'],
  new_lead: ['عميل محتمل جديد', 'New lead'],
  open_campaigns: ['الحملات', 'Campaigns'],
})
