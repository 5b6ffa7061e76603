import { addRefusals } from '../../../foundation/forms/saveMessages'
import { moduleTexts } from '../../../foundation/text/moduleTexts'

export const invoiceText = moduleTexts({
  kpi_issued: ['إجمالي الفواتير (صافي الإشعارات)', 'Invoiced (net of credits)'],
  kpi_vat: ['ضريبة المخرجات', 'Output VAT'],
  kpi_paid: ['محصّل', 'Collected'],
  kpi_unpaid: ['غير محصّل', 'Outstanding'],
  kpi_credited: ['إشعارات دائنة', 'Credit notes'],

  queue: ['{n:دفعة واحدة|دفعتان|# دفعات|# دفعة} بلا فاتورة', '{n:# payment|# payments} without an invoice'],
  queue_hint: [
    'وصلت هذه الدفعات وما زالت تحتاج إلى فاتورة ضريبية. وما سجّلته بنفسك يسدّد فاتورة العميل غير المدفوعة بالمبلغ نفسه إن وُجدت.',
    'These payments came in and still need a tax invoice. What you entered yourself pays the customer’s unpaid invoice of that amount, if there is one.',
  ],
  queue_unclear: [
    'وقد تكون دفعاتٌ منها لفواتير ما زالت على عملائها، فلا يشملها «إصدار الكل». إن كانت الدفعة لإحداها فسجّل دفع الفاتورة متى وصل مبلغها كله واحذف الدفعة من الدفتر، وإلا فأصدر فاتورتها هنا.',
    'Some may be for invoices that their customers still owe, so “Issue all” leaves them out. If one is, record that invoice as paid once all of it came, and delete the payment in the ledger; otherwise issue its invoice here.',
  ],
  owes: ['على هذا العميل {number}', 'This customer owes {number}'],
  issue: ['إصدار', 'Issue'],
  issue_all: ['إصدار الكل', 'Issue all'],
  issued_one: ['صدرت الفاتورة', 'Invoice issued'],
  issued_many: ['صدرت {n:فاتورة واحدة|فاتورتان|# فواتير|# فاتورة}', '{n:# invoice|# invoices} issued'],

  search: ['بحث بالرقم أو العميل', 'Search number or customer'],
  filter: ['الحالة', 'Status'],
  filter_all: ['الكل', 'All'],
  filter_unpaid: ['غير مدفوعة', 'Unpaid'],
  filter_paid: ['مدفوعة', 'Paid'],
  filter_credit_note: ['إشعارات دائنة', 'Credit notes'],
  filter_void: ['ملغاة', 'Void'],
  none: ['لا فواتير بعد', 'No invoices yet'],
  number: ['الرقم', 'No.'],
  date: ['التاريخ', 'Date'],
  customer: ['العميل', 'Customer'],
  net: ['الصافي', 'Net'],
  vat: ['الضريبة', 'VAT'],
  total: ['الإجمالي', 'Total'],

  print: ['طباعة', 'Print'],
  pop_up: ['اسمح بالنوافذ المنبثقة للطباعة', 'Allow pop-ups to print'],
  pay: ['تسجيل دفع', 'Record payment'],
  credit: ['إشعار دائن', 'Credit note'],
  void: ['إلغاء', 'Void'],
  voided: ['أُلغيت الفاتورة', 'Invoice voided'],

  new: ['فاتورة جديدة', 'New invoice'],
  new_title: ['فاتورة اشتراك جديدة', 'New subscription invoice'],
  issue_date: ['تاريخ الفاتورة', 'Invoice date'],
  customer_email: ['بريد العميل (المشترك)', 'Customer email'],
  customer_name: ['اسم العميل / الشركة', 'Customer name'],
  customer_vat: ['الرقم الضريبي للعميل (إن وُجد)', 'Customer VAT number'],
  description: ['الوصف (اختياري)', 'Description (optional)'],
  amount: ['المبلغ', 'Amount'],
  amount_with_vat: ['المبلغ شامل الضريبة', 'Amount includes VAT'],
  vat_on_top: ['تُضاف الضريبة فوق المبلغ', 'VAT is added on top'],
  issue_invoice: ['إصدار الفاتورة', 'Issue invoice'],
  amount_wrong: ['أدخل مبلغاً صحيحاً', 'Enter a valid amount'],

  pay_title: ['تسجيل دفعة', 'Record payment'],
  pay_date: ['تاريخ الدفع', 'Payment date'],
  noted_day: [
    'إن كنت قد سجّلت هذه الدفعة في الدفتر فأدخل تاريخها فيه، وإلا احتُسبت مرتين.',
    'If you have noted this payment in the ledger, enter the day that it has there. Otherwise it counts twice.',
  ],
  noted: [
    'في الدفتر دفعة بهذا المبلغ من هذا العميل بتاريخ {date} بلا فاتورة. هل هي الدفعة نفسها؟',
    'The ledger has a payment of this sum from this customer on {date}, without an invoice. Is it the same one?',
  ],
  is_noted: ['نعم، هي نفسها', 'Yes, the same'],
  part_came: [
    'هذا التحويل {paid} من {rest}. إن كان الباقي سيصل بتحويل آخر فسجّل الدفع بعد وصوله، وتجاهل أسطر هذه التحويلات في الكشف؛ فالفاتورة تُحتسب كاملة.',
    'This transfer is {paid} of {rest}. If the rest comes by another one, record the payment only then, and ignore the lines of these transfers: the invoice counts whole.',
  ],
  method: ['طريقة الدفع', 'Method'],
  reference: ['المرجع (رقم الحوالة)', 'Reference'],
  paid: ['سُجّل الدفع وأُضيف للإيرادات', 'Payment recorded and added to revenue'],

  creditable: ['المتاح للإشعار', 'Creditable'],
  already: ['سبق', 'already'],
  credit_date: ['تاريخ الإشعار', 'Date'],
  credit_amount: ['المبلغ (شامل الضريبة)', 'Amount (incl. VAT)'],
  reason: ['السبب', 'Reason'],
  issue_credit: ['إصدار الإشعار', 'Issue credit note'],
  credit_wrong: ['المبلغ يجب ألا يتجاوز {rest}', 'Amount cannot exceed {rest}'],
  credited: ['صدر الإشعار الدائن', 'Credit note issued'],

  customer_owes: [
    'على هذا العميل فواتير لم تُدفع. إن كانت هذه الدفعة لإحداها فسجّلها عليها، حتى لا تصدر للبيع نفسه فاتورتان.',
    'This customer has unpaid invoices. If this pays one of them, record it there, so that the sale isn’t invoiced twice.',
  ],

  'public.platform_issue_invoice': [
    'نفّذ ملف الفواتير 40 في Supabase أولاً.',
    'Run SQL file 40 (invoices) in Supabase first.',
  ],
  nothing_to_invoice: ['أدخل مبلغاً صحيحاً', 'Enter a valid amount'],
  no_payment_to_invoice: [
    'لا تحتاج هذه الدفعة إلى فاتورة: حُذفت أو أنها مبلغ مُعاد',
    'This payment needs no invoice: it was deleted, or is a refund',
  ],
  invoice_not_found: ['الفاتورة غير موجودة', 'Invoice not found'],
  invoice_is_void: ['هذه الفاتورة ملغاة', 'This invoice is void'],
  invoice_is_credited: [
    'أُلغيت هذه الفاتورة كلها بإشعارات دائنة، فلم يبقَ ما يُدفع',
    'Credit notes took this invoice back whole. Nothing is left to pay',
  ],
  invoice_is_paid: ['سُجّل دفع هذه الفاتورة من قبل', 'This invoice is paid already'],
  nothing_to_credit: ['أدخل مبلغاً صحيحاً', 'Enter a valid amount'],
  credit_above_rest: [
    'المبلغ أكبر مما بقي من الفاتورة بعد إشعاراتها الدائنة',
    'The amount is more than credit notes have left of the invoice',
  ],
  paid_invoice_stays: [
    'الفاتورة المدفوعة لا تُلغى؛ أصدر إشعاراً دائناً',
    "A paid invoice can't be voided. Issue a credit note",
  ],
  declared_invoice_stays: [
    'انتهى الربع الضريبي لهذه الفاتورة فلا تُلغى؛ أصدر إشعاراً دائناً',
    "The VAT quarter of this invoice is over, so it can't be voided. Issue a credit note",
  ],
  credited_invoice_stays: [
    'لهذه الفاتورة إشعارات دائنة فلا تُلغى؛ سجّل دفعها لتُحتسب الإشعارات منه',
    "This invoice has credit notes, so it can't be voided. Record its payment: they count against it",
  ],
})
addRefusals(
  invoiceText,
  'public.platform_issue_invoice',
  'nothing_to_invoice',
  'no_payment_to_invoice',
  'invoice_not_found',
  'invoice_is_void',
  'invoice_is_credited',
  'invoice_is_paid',
  'nothing_to_credit',
  'credit_above_rest',
  'paid_invoice_stays',
  'credited_invoice_stays',
  'declared_invoice_stays',
)
