/*
 * Holds the wording of the trade reports in Arabic and English and gives it out through one lookup
 * function. The report builders call it with a language and a key, and they derive the type of
 * allowed keys from its second parameter, so renaming a key here shows up as a type error wherever
 * the old one is still written. Some texts carry placeholders in braces, whose values have to come
 * from the caller.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Each key holds a pair, Arabic first and English second; swapping them would show the wrong
 * language without a type error. The names in braces must match in both texts of a pair, as in
 * {net} and {returns}. In partly_listed the Arabic count offers five forms divided by bars,
 * starting with one document and two documents, and # holds the place of the number in the others.
 * The group headings are only a guide: net and after_returns are used for purchases as well as
 * sales, and sent_back names both a headline figure and the section of notes, so a new wording
 * changes each of those places.
 */
export const tradeReportText = moduleTexts({
  // Sales
  sales: ['تقرير المبيعات', 'Sales report'],
  sales_sub: ['فواتير المبيعات والمرتجعات وصافي المبيعات', 'Sales invoices, returns and net sales'],
  active: ['عدد الفواتير النشطة', 'Active invoices'],
  net: ['صافي قبل الضريبة', 'Net of VAT'],
  output_vat: ['ضريبة المخرجات', 'Output VAT'],
  gross: ['إجمالي المبيعات', 'Gross sales'],
  returns: ['المرتجعات (إشعارات دائنة)', 'Returns (credit notes)'],
  after_returns: ['صافي بعد المرتجعات', 'Net after returns'],
  cash_sales: ['مبيعات نقدية', 'Cash sales'],
  credit_sales: ['مبيعات آجلة', 'Credit sales'],
  cancelled_note: [
    'الفواتير الملغاة تظهر مشطوبة ولا تدخل في أي مجموع.',
    'Cancelled invoices are shown struck through and excluded from every total.',
  ],
  sales_invoices: ['فواتير المبيعات', 'Sales invoices'],
  notes: ['المرتجعات والإشعارات (دائن/مدين)', 'Returns & notes (credit/debit)'],
  credit_note: ['إشعار دائن (مرتجع)', 'Credit note (return)'],
  debit_note: ['إشعار مدين', 'Debit note'],
  what_counts: [
    'صافي المبيعات {net} بعد خصم الإشعارات الدائنة {returns} وإضافة المدينة {debits}. يُحسب الإشعار هنا في شهر صدوره، وفي الرئيسية ولوحة المبيعات في شهر فاتورته.',
    'Net sales are {net}: less {returns} of credit notes, plus {debits} of debit notes. Notes count here in their own month, at home and on the sales dashboard in that of their invoice.',
  ],

  // Purchases
  purchases: ['تقرير المشتريات', 'Purchases report'],
  purchases_sub: ['فواتير المشتريات وضريبة المدخلات', 'Purchase bills and input VAT'],
  bills: ['عدد الفواتير', 'Bills'],
  input_vat: ['ضريبة المدخلات', 'Input VAT'],
  total_purchases: ['إجمالي المشتريات', 'Total purchases'],
  sent_back: ['مرتجعات إلى الموردين', 'Returned to suppliers'],
  after_sent_back: [
    'صافي المشتريات {net} بعد خصم ما أُعيد إلى الموردين {returns}.',
    'Net purchases are {net}: less {returns} returned to suppliers.',
  ],
  purchase_invoices: ['فواتير المشتريات', 'Purchase invoices'],

  // Both
  partly_listed: [
    'في الفترة {count:مستند واحد|مستندان|# مستندات|# مستندًا|# مستند}، والقائمة تعرض أحدث {listed} منها. الأرقام أعلاها تشملها كلها. اختر فترة أقصر لتراها كاملة.',
    'The period holds {count} documents, and the list shows the newest {listed}. The figures above it count all. Choose a shorter period to see every one.',
  ],

  // Cash and bank
  balance_summary: ['ملخص الأرصدة (الصندوق والبنك)', 'Balance summary (cash & bank)'],
  previous: ['الرصيد السابق (قبل بداية الفترة)', 'Previous balance (before period start)'],
  debits: ['إجمالي المدين (وارد)', 'Total debits (in)'],
  credits: ['إجمالي الدائن (صادر)', 'Total credits (out)'],
  movement: ['صافي حركة الفترة', 'Net movement'],
  closing: ['الرصيد الحالي (نهاية الفترة)', 'Closing balance (end of period)'],
  cash_of_sales: ['حركة الصندوق والبنك من المبيعات وإشعاراتها', 'Cash and bank movements of sales and their notes'],
  cash_of_sales_other: [
    'حركة الصندوق والبنك عدا المشتريات والمصروفات',
    'Cash and bank movements except purchases and expenses',
  ],
  cash_of_purchases: ['حركة الصندوق والبنك من المشتريات', 'Cash and bank movements of purchases'],
  cash_of_purchases_other: [
    'حركة الصندوق والبنك عدا المبيعات والمصروفات',
    'Cash and bank movements except sales and expenses',
  ],

  // By customer
  by_customer: ['المبيعات حسب العميل', 'Sales by customer'],
  by_customer_sub: ['إجمالي المبيعات والمرتجعات لكل عميل', 'Sales and returns per customer'],
  customers: ['عدد العملاء', 'Customers'],
  all_after_returns: ['صافي المبيعات بعد المرتجعات', 'Net sales after returns'],

  // By product
  by_product: ['المبيعات حسب الصنف', 'Sales by product'],
  by_product_sub: [
    'الكميات والقيم قبل ضريبة القيمة المضافة وقبل خصم الفاتورة',
    'Quantities and values before VAT and before the invoice discount',
  ],
  products: ['عدد الأصناف', 'Products'],
  total_value: ['إجمالي القيمة', 'Total value'],
  returns_apart: ['لا تُخصم منها المرتجعات', 'Returns aren’t taken off'],
  no_sales: ['لا مبيعات في هذه الفترة', 'No sales in this period'],

  // Stock
  stock: ['تقرير المخزون والتقييم', 'Stock & valuation report'],
  stock_sub: [
    'الكميات الواردة والمتبقية وقيمة المخزون بسعر التكلفة والبيع',
    'Quantities in/remaining and stock value at cost and sale price',
  ],
  items: ['عدد الأصناف', 'Items'],
  cost_value: ['قيمة المخزون (تكلفة)', 'Stock value (cost)'],
  sale_value: ['قيمة البيع المتوقعة', 'Expected sale value'],
  below_minimum: ['أصناف تحت الحد الأدنى', 'Below minimum'],
  stock_items: ['أصناف المخزون', 'Stock items'],
  received_since: [
    'المتبقي كما هو الآن، والوارد من فواتير المشتريات من {from} إلى {to}',
    'On hand as of now, received by purchase bills from {from} to {to}',
  ],
  received_ever: [
    'المتبقي كما هو الآن، والوارد من كل فواتير المشتريات',
    'On hand as of now, received by all purchase bills',
  ],
})
